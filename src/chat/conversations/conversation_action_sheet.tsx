import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { Tappable } from '@/ui_kit/basics/tappable';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { DialogCard } from '@/ui_kit/overlays/dialog_frame';
import type { Icon } from '@/ui_kit/theme/icon';
import DeleteIcon from '~icons/ic/round-delete-outline';
import UnmuteIcon from '~icons/ic/round-notifications-active';
import MuteIcon from '~icons/ic/round-notifications-off';
import PinIcon from '~icons/ic/round-push-pin';

type ConversationAction = 'pin' | 'mute' | 'delete';

interface EntryProps {
  label: string;
  icon: Icon;
  destructive?: boolean;
  onTap: () => void;
}

const ConversationActionEntry = ({ label, icon: Drawing, destructive, onTap }: EntryProps) => (
  <Tappable
    press="tint"
    onTap={onTap}
    className={`flex w-full items-center gap-11 rounded-14 px-12 py-13 text-start text-14 font-bold ${destructive ? 'text-danger' : ''}`}
  >
    <Drawing className={`size-19 shrink-0 ${destructive ? '' : 'text-accent'}`} />
    {label}
  </Tappable>
);

const ConversationActionSheet: PageView<{ conversation: ChatConversation }, ConversationAction> = ({
  conversation: { isPinned, doNotDisturb },
  close,
}) => (
  <DialogCard size="max-w-280 px-10 pt-10">
    <div className="-mb-8">
      <ConversationActionEntry
        label={isPinned ? '取消置顶' : '置顶会话'}
        icon={PinIcon}
        onTap={() => close('pin')}
      />
      <ConversationActionEntry
        label={doNotDisturb ? '开启提醒' : '消息免打扰'}
        icon={doNotDisturb ? UnmuteIcon : MuteIcon}
        onTap={() => close('mute')}
      />
      <ConversationActionEntry label="删除会话" icon={DeleteIcon} destructive onTap={() => close('delete')} />
    </div>
  </DialogCard>
);

const actionSheet = page(() => ConversationActionSheet, 'dialog');

/** Resolves with undefined if the sheet is closed without a choice. */
export const showConversationActionSheet = (conversation: ChatConversation) =>
  push(actionSheet, { conversation });
