import { observer } from 'mobx-react-lite';
import type { ConversationInboxFilter } from '@/chat/conversations/inbox';
import { messageFilterOrder } from '@/chat/conversations/message_filter_order';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import {
  SETTINGS_ROW,
  SettingsNavRow,
  SettingsRowText,
  SettingsSection,
} from '@/ui_kit/basics/settings_rows';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SwitchTrack } from '@/ui_kit/basics/toggle_switch';
import type { PageView } from '@/ui_kit/navigation';
import type { Icon } from '@/ui_kit/theme/icon';
import FriendsIcon from '~icons/ic/outline-favorite-border';
import AllIcon from '~icons/ic/outline-forum';
import GroupsIcon from '~icons/ic/outline-groups';
import PinnedIcon from '~icons/ic/outline-push-pin';
import DownIcon from '~icons/ic/round-arrow-downward';
import UpIcon from '~icons/ic/round-arrow-upward';

type MovableGroup = Exclude<ConversationInboxFilter, 'all'>;

const GROUPS: { kind: MovableGroup; title: string; icon: Icon; tint: string }[] = [
  { kind: 'pinned', title: '置顶', icon: PinnedIcon, tint: 'var(--color-warning)' },
  { kind: 'group', title: '群聊', icon: GroupsIcon, tint: 'var(--color-info)' },
  { kind: 'specialCare', title: '密友', icon: FriendsIcon, tint: 'var(--color-companion)' },
];

export const MessageGroupsPage: PageView = () => (
  <PageFrame title="消息分组与排序" className="scroll-y px-16 pt-8 pb-safe">
    <SettingsSection title="消息页分组">
      <SettingsNavRow
        icon={AllIcon}
        tint="var(--color-accent)"
        title="全部"
        subtitle="默认分组，始终显示在第一位"
        trailingText="固定"
        chevron={false}
      />
      {GROUPS.map((group) => (
        <MessageGroupRow key={group.kind} {...group} />
      ))}
    </SettingsSection>
    <p className="px-2 pt-10 text-12 leading-[1.45] text-secondary">
      关闭分组只会隐藏入口，不会删除会话或聊天记录。
    </p>
  </PageFrame>
);

const MessageGroupRow = observer(({ kind, title, icon, tint }: (typeof GROUPS)[number]) => {
  const { visible, moveMessageGroup, setMessageGroupVisible } = messageFilterOrder;
  const place = visible.indexOf(kind);
  const isVisible = place > 0;
  const mover = (delta: number) => () => moveMessageGroup(kind, delta);
  return (
    <div className={`relative ${SETTINGS_ROW}`}>
      {/* Fills the row below the buttons that reorder the group. */}
      <Tappable
        role="switch"
        aria-checked={isVisible}
        label={title}
        press="tint"
        className="absolute inset-0"
        onTap={() => setMessageGroupVisible(kind, !isVisible)}
      />
      <span className="pointer-events-none relative flex min-w-0 grow items-center gap-12">
        <SettingsRowText
          icon={icon}
          tint={tint}
          title={title}
          subtitle={isVisible ? '已显示，可调整排列顺序' : '已隐藏，不在消息页显示'}
        />
      </span>
      {isVisible && (
        <span className="relative -me-4 flex shrink-0 gap-4">
          <ReorderIconButton label="上移" icon={UpIcon} onTap={place > 1 ? mover(-1) : undefined} />
          <ReorderIconButton
            label="下移"
            icon={DownIcon}
            onTap={place < visible.length - 1 ? mover(1) : undefined}
          />
        </span>
      )}
      <span className="pointer-events-none relative flex">
        <SwitchTrack value={isVisible} />
      </span>
    </div>
  );
});

interface ReorderIconButtonProps {
  label: string;
  icon: Icon;
  /** Undefined if the group cannot move further. */
  onTap: (() => void) | undefined;
}

const ReorderIconButton = ({ label, icon: Drawing, onTap }: ReorderIconButtonProps) => (
  <Tappable
    label={label}
    onTap={onTap}
    className={`relative flex size-30 items-center justify-center rounded-[9px] bg-page-background text-secondary transition-opacity duration-160 after:absolute after:-inset-x-2 after:-inset-y-7 ${
      onTap ? '' : 'opacity-28'
    }`}
  >
    <Drawing className="size-16" />
  </Tappable>
);
