import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { isInGroup } from '@/chat_service/messages/summaries';
import { formatClockTime } from '@/core/values/times';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import SentIcon from '~icons/ic/round-done';
import ReadIcon from '~icons/ic/round-done-all';
import FailedIcon from '~icons/ic/round-error-outline';

interface MessageMetaProps {
  message: ChatMessage;
  showsReadStatus: boolean;
  onRetry?: () => void;
  /** Sets position and colour. */
  className: string;
}

/** The time and the delivery status of a message. */
export const MessageMeta = ({ message, showsReadStatus, onRetry, className }: MessageMetaProps) => (
  <span
    className={`flex items-center gap-3 text-10 leading-none font-normal whitespace-nowrap tabular-nums ${className}`}
  >
    {formatClockTime(message.time)}
    <StatusMark message={message} showsReadStatus={showsReadStatus} onRetry={onRetry} />
  </span>
);

const StatusMark = ({ message, showsReadStatus, onRetry }: Omit<MessageMetaProps, 'className'>) => {
  if (message.status === 'sending') {
    return <LoadingIndicator className="" spinning ringSize={10} strokeWidth={1.5} />;
  }
  if (message.status === 'failed') {
    return (
      <Tappable label="重新发送" className="tap rounded-full bg-white text-danger" onTap={onRetry}>
        <FailedIcon className="size-13" />
      </Tappable>
    );
  }
  if (!hasReadMark(message, showsReadStatus)) return null;
  const Drawing = message.isRead ? ReadIcon : SentIcon;
  return <Drawing role="img" aria-label={message.isRead ? '已读' : '未读'} className="size-11" />;
};

/** In groups the readers are shown below the message instead. */
const hasReadMark = (message: ChatMessage, showsReadStatus: boolean) =>
  message.isSelf && showsReadStatus && !isInGroup(message);

/** The width to reserve for time and status in the last line of a message. */
export function metaWidth(message: ChatMessage, showsReadStatus: boolean): string {
  const hasMark = message.status !== 'sent' || hasReadMark(message, showsReadStatus);
  return hasMark ? 'calc(1.75rem + 14px)' : '1.75rem';
}
