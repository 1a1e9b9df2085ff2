import { observer } from 'mobx-react-lite';
import type { ChatConversation, ImConversationMention } from '@/chat_service/conversations/conversation';
import { typingMarks } from '@/chat_service/conversations/typing_marks';
import { chatPreferences } from '@/chat_service/preferences/chat_preferences';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { countText } from '@/ui_kit/chips/badges';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import CheckIcon from '~icons/ic/round-check';
import ReadIcon from '~icons/ic/round-done-all';
import FailedIcon from '~icons/ic/round-error';

const mentionMarks: Record<ImConversationMention, string> = {
  none: '',
  atMe: '[@我]',
  atAll: '[@所有人]',
  atMeAndAll: '[@所有人][@我]',
};

/** The second line of a row: the typing indicator, the draft or the last message. */
export const ConversationPreview = observer(({ conversation }: { conversation: ChatConversation }) => {
  const { id, draft, doNotDisturb, unreadCount, mention, preview } = conversation;
  if (typingMarks.has(id)) {
    return (
      <span className="flex items-center gap-5 text-13 font-semibold text-accent">
        对方正在输入
        <LoadingIndicator dotSize={3} dotGap={2} />
      </span>
    );
  }
  if (draft?.trim()) {
    return (
      <span className="truncate text-13 text-accent">
        <span className="text-12 font-bold">[草稿] </span>
        {buildEmojiSpans(draft.trim(), 16)}
      </span>
    );
  }
  return (
    <span className="flex min-w-0 items-center gap-4 text-13 text-secondary">
      <LastMessageMark conversation={conversation} />
      {doNotDisturb && unreadCount > 0 && (
        <span className="shrink-0 text-12 font-semibold tabular-nums">[{countText(unreadCount)}条]</span>
      )}
      {mention !== 'none' && (
        <span className="shrink-0 text-12 font-extrabold text-danger">{mentionMarks[mention]}</span>
      )}
      <span className="truncate">{buildEmojiSpans(preview, 16)}</span>
    </span>
  );
});

/**
 * The state of the user's own last message. Read receipts exist only in private chats where both users allow
 * them.
 */
const LastMessageMark = observer(({ conversation }: { conversation: ChatConversation }) => {
  const { lastIsSelf, lastStatus, lastIsRead, type } = conversation;
  if (!lastIsSelf) return null;
  if (lastStatus === 'sending') {
    return <span className="shrink-0 text-12 font-semibold text-accent">发送中…</span>;
  }
  if (lastStatus === 'failed') {
    return <FailedIcon role="img" aria-label="发送失败" className="size-14 shrink-0 text-danger" />;
  }
  if (lastStatus !== 'sent' || type !== 'c2c' || !chatPreferences.showReadStatus) return null;
  const [Mark, label] = lastIsRead ? [ReadIcon, '已读'] : [CheckIcon, '未读'];
  return <Mark role="img" aria-label={label} className="size-14 shrink-0 text-accent" />;
});
