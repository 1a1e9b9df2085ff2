import { observer } from 'mobx-react-lite';
import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { ServiceTagRow } from '@/games/service_marks';
import { awaitingReception } from '@/orders/quotes/awaiting_reception';
import { presence } from '@/people/presence';
import { serviceTags } from '@/people/service_tags';
import { socialRelations } from '@/people/social_relations';
import { Tappable } from '@/ui_kit/basics/tappable';
import { OfficialBadge, PresenceChip } from '@/ui_kit/chips/account_marks';
import { useHold } from '@/ui_kit/gestures';
import MutedIcon from '~icons/ic/round-notifications-off';
import PinIcon from '~icons/ic/round-push-pin';
import StaffIcon from '~icons/ic/round-support-agent';
import { ConversationAvatar } from './conversation_avatar';
import { ConversationPreview } from './conversation_preview';
import { formatConversationTime } from './conversation_time';
import { withLatestLooks } from './latest_looks';

interface ConversationRowProps {
  conversation: ChatConversation;
  onTap: () => void;
  onHold: () => void;
}

const pinned = 'bg-accent-tint [--behind:color-mix(in_srgb,var(--color-accent)_12%,var(--color-surface))]';

export const ConversationRow = observer(({ conversation, onTap, onHold }: ConversationRowProps) => {
  const hold = useHold<HTMLButtonElement>(onHold);
  const looks = withLatestLooks(conversation);
  const isOnline = conversation.type === 'c2c' && presence.isOnline(conversation.targetId);
  return (
    <Tappable
      ref={hold}
      onTap={onTap}
      press="tint"
      data-testid="conversation"
      className={`flex w-full items-center gap-12 px-10 py-9 text-start [--behind:var(--color-surface)] ${conversation.isPinned ? pinned : ''}`}
    >
      <ConversationAvatar conversation={looks} size={52} isOnline={isOnline} showUnread />
      <span className="@container flex min-w-0 flex-1 flex-col gap-5">
        <span className="flex items-center gap-5">
          <span className="truncate text-16 font-bold">{looks.name}</span>
          <PartnerMarks conversation={conversation} isOnline={isOnline} />
        </span>
        <ConversationPreview conversation={conversation} />
      </span>
      <ConversationMarks conversation={conversation} />
    </Tappable>
  );
});

interface PartnerMarksProps {
  conversation: ChatConversation;
  isOnline: boolean;
}

/** Badges next to the name: group, official account, the provider's services, online status. */
const PartnerMarks = observer(({ conversation: { type, targetId }, isOnline }: PartnerMarksProps) => {
  if (type === 'group') return <ServiceTagRow showGroupTag compact />;
  return (
    <>
      {socialRelations.findRelation(targetId)?.official && <OfficialBadge iconSize={15} />}
      <ServiceTagRow serviceTypes={serviceTags.servicesOf(targetId)} showMark compact />
      {isOnline && (
        // Narrow screens leave the room to the name. The dot on the avatar still shows the status.
        <span className="hidden shrink-0 @min-[11rem]:inline">
          <PresenceChip status={presence.presenceLabel(targetId)} />
        </span>
      )}
    </>
  );
});

const ConversationMarks = observer(({ conversation }: { conversation: ChatConversation }) => {
  const { type, targetId, lastTime, isPinned, doNotDisturb } = conversation;
  return (
    <span className="flex shrink-0 flex-col items-end gap-6 self-start pt-4">
      <time className="text-10 text-tertiary tabular-nums">{formatConversationTime(lastTime)}</time>
      <span className="flex items-center gap-5">
        {isPinned && <PinIcon role="img" aria-label="已置顶" className="size-12 text-accent" />}
        {doNotDisturb && (
          <MutedIcon role="img" aria-label="消息免打扰" className="size-12 text-tertiary/60" />
        )}
        {type === 'c2c' && awaitingReception.hasAwaitingBuyer(targetId) && <AwaitingBadge />}
      </span>
    </span>
  );
});

/** For customer service: nobody has replied to this buyer yet. */
const AwaitingBadge = () => (
  <span
    role="img"
    aria-label="新咨询待接待"
    className="flex items-center gap-2 rounded-full bg-accent-tint py-2 ps-4 pe-6 text-10 leading-[1.2] font-bold text-accent"
  >
    <StaffIcon className="size-14" />
    待接待
  </span>
);
