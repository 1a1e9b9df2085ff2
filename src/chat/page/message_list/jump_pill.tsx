import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import { countText } from '@/ui_kit/chips/badges';
import type { Icon } from '@/ui_kit/theme/icon';
import MentionIcon from '~icons/ic/round-alternate-email';
import NewestIcon from '~icons/ic/round-keyboard-arrow-down';
import UnreadIcon from '~icons/ic/round-keyboard-double-arrow-up';
import { mentionPillText } from '../message_texts';
import type { MessageListModel } from './message_list_model';

interface PillProps {
  icon: Icon;
  iconSize?: number;
  text?: string;
  label?: string;
  onTap: () => void;
}

const Pill = ({ icon: Drawing, iconSize = 18, text = '', label, onTap }: PillProps) => (
  <Tappable
    label={label}
    onTap={onTap}
    className={`absolute end-14 bottom-12 z-1 flex h-38 animate-appear items-center gap-3 rounded-20 border bg-surface text-[0.71875rem] after:absolute after:inset-x-0 after:-inset-y-3 font-bold text-accent shadow-float ${text ? 'px-12' : 'px-7'}`}
  >
    <Drawing width={iconSize} height={iconSize} />
    {text}
  </Tappable>
);

/** A button that jumps to a mention, to the first unread message or to the newest one. */
export const JumpPill = observer(({ list }: { list: MessageListModel }) => {
  const { jumps, unread } = list;
  const { mentions, offersFirst, count, missedCount } = unread;
  if (mentions.length) {
    return <Pill icon={MentionIcon} text={mentionPillText(mentions)} onTap={jumps.toMention} />;
  }
  if (offersFirst) {
    const text = jumps.isFindingUnread ? '定位中...' : `${count}条新消息`;
    return <Pill icon={UnreadIcon} text={text} onTap={jumps.toFirstUnread} />;
  }
  if (list.atNewest) return null;
  return (
    <Pill
      icon={NewestIcon}
      iconSize={22}
      text={missedCount ? `${countText(missedCount)} 条新消息` : ''}
      label={missedCount ? undefined : '回到最新消息'}
      onTap={jumps.toNewest}
    />
  );
});
