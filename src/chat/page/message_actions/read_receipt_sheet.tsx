import { observer } from 'mobx-react-lite';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PillTab } from '@/ui_kit/chips/segmented_tabs';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import { useScreen } from '@/ui_kit/screen_model';
import AllReadIcon from '~icons/ic/round-done-all';
import NobodyIcon from '~icons/ic/round-schedule';
import { ReadReceiptScreen } from './read_receipt_screen';

const ROW = 50;

const ReadReceiptSheet: PageView<{ message: ChatMessage }> = observer(({ message }) => {
  const screen = useScreen((scope) => new ReadReceiptScreen(scope, message));
  const { showsRead, members } = screen;
  const { readCount, unreadCount } = message;
  const rows = Math.min(8, Math.max(3, readCount, unreadCount));
  return (
    <SheetFrame title="消息接收人列表" heightFactor={0.66} scrollable={false}>
      <div className="flex shrink-0 rounded-full bg-page-background p-3">
        <PillTab label={`未读 ${unreadCount}`} selected={!showsRead} onTap={() => screen.show(false)} />
        <PillTab label={`已读 ${readCount}`} selected={showsRead} onTap={() => screen.show(true)} />
      </div>
      <div className="mt-8 min-h-0 shrink" style={{ height: rows * ROW + 8 }}>
        <PullToRefreshList
          key={String(showsRead)}
          list={members}
          keyOf={({ userId }) => userId}
          row={(member) => <MemberRow member={member} />}
          empty={
            showsRead ? (
              <EmptyStateView compact icon={NobodyIcon} title="还没有人读" />
            ) : (
              <EmptyStateView compact icon={AllReadIcon} title="大家都读过了" />
            )
          }
        />
      </div>
    </SheetFrame>
  );
});

const MemberRow = ({ member: { userId, name, faceUrl } }: { member: GroupMember }) => (
  <div className="flex min-h-50 items-center gap-12">
    <InitialAvatar id={userId} name={name} url={faceUrl} size={36} />
    <span className="truncate text-14 font-semibold">{name}</span>
  </div>
);

const readReceiptSheet = page(() => ReadReceiptSheet, 'sheet');

export const openReadDetails = (message: ChatMessage) => push(readReceiptSheet, { message });
