import { memo, useRef } from 'react';
import { type ChatMessage, UNSUPPORTED } from '@/chat_service/messages/chat_message';
import { isBusinessNotice } from '@/chat_service/messages/payloads/business_notice';
import { isInGroup, revokeText } from '@/chat_service/messages/summaries';
import { useGesture } from '@/ui_kit/gestures';
import { FaultBoundary } from '@/ui_kit/navigation';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import VoiceTextIcon from '~icons/ic/round-notes';
import TranslationIcon from '~icons/ic/round-translate';
import { canReEditRevoked, menuAllowed } from '../message_rules';
import { GroupReadStrip, type MessageReader } from './group_read_strip';
import { MessageAvatar, SenderButton } from './message_avatar';
import { MessageBubble } from './message_bubble';
import { type MessageFileState, messageContent } from './message_content';
import { MessageExtraRow } from './message_extra_row';
import { ChatNoticePill } from './notice_pill';
import { ReplyQuoteBlock } from './reply_quote';
import { VoiceToTextButton } from './voice_to_text_button';

/** The actions of a row. Missing ones are not offered. */
export interface MessageRowActions {
  /** Shows, plays or downloads the content. */
  open?(message: ChatMessage): void;
  openMenu?(message: ChatMessage, bubble: DOMRect): void;
  openQuoted?(message: ChatMessage): void;
  openSender?(message: ChatMessage): void;
  mentionSender?(message: ChatMessage): void;
  showReaders?(message: ChatMessage): void;
  retry?(message: ChatMessage): void;
  reEdit?(message: ChatMessage): void;
  convertVoice?(message: ChatMessage): void;
}

/** What the page knows about a message besides its content. */
export interface MessageRowState extends MessageFileState {
  /** Pass the same object every time, or all rows render again. */
  actions?: MessageRowActions;
  /** The quoted message, once it is found. */
  quoted?: ChatMessage;
  hasDownloadFailed?: boolean;
  isConvertingVoice?: boolean;
  showsReadStatus?: boolean;
  showsOwnAvatar?: boolean;
  /** The first group members who have read it. */
  readers?: readonly MessageReader[];
  isSenderOfficial?: boolean;
}

interface ChatMessageRowProps extends MessageRowState {
  message: ChatMessage;
  /** Set for a moment after a jump to this message. */
  isHighlighted?: boolean;
}

/** A message row, independent of the page. */
export const ChatMessageRow = memo((props: ChatMessageRowProps) => {
  const { message, actions: { reEdit } = {} } = props;
  if (message.status === 'revoked') {
    const action = reEdit && canReEditRevoked(message) && { label: '重新编辑', onTap: () => reEdit(message) };
    return <ChatNoticePill text={revokeText(message)} action={action || undefined} />;
  }
  if (message.kind === 'system' && message.isFromPlatform) {
    return <ChatNoticePill text={message.text || '系统消息'} />;
  }
  return (
    <FaultBoundary instead={<MessageRow {...props} message={withoutContent(message)} />}>
      <MessageRow {...props} />
    </FaultBoundary>
  );
});

/** The fallback for a message that fails to render: it shows sender and time and can be deleted. */
const withoutContent = ({
  translatedText,
  voiceText,
  replyPreview,
  ...message
}: ChatMessage): ChatMessage => ({
  ...message,
  kind: 'text',
  text: UNSUPPORTED,
  payload: {},
});

const widths = '[--card-width:clamp(min(280px,100vw-70px),76vw,360px)] [--narrow-width:min(68vw,360px)]';

const MessageRow = ({ isHighlighted, showsOwnAvatar = true, ...props }: ChatMessageRowProps) => {
  const { message, actions = {} } = props;
  const { isSelf } = message;
  const { openSender, mentionSender } = actions;
  const avatar =
    isSelf || !openSender ? (
      <MessageAvatar message={message} />
    ) : (
      <SenderButton message={message} onTap={openSender} onHold={mentionSender} />
    );
  const column = <MessageColumn {...props} />;
  return (
    <div
      className={`my-1 flex gap-8 rounded-14 py-4 transition-colors ${widths} ${isSelf ? 'flex-row-reverse' : ''} ${isHighlighted ? 'bg-accent/10' : ''}`}
    >
      {isSelf && <span className="sr-only">我</span>}
      {(!isSelf || showsOwnAvatar) && avatar}
      {message.replyPreview ? (
        <div className={columnLook(isSelf)}>
          {column}
          <ReplyQuoteBlock
            senderName={message.replySenderName}
            summary={message.replyPreview}
            quoted={props.quoted}
            onTap={actions.openQuoted && (() => actions.openQuoted?.(message))}
          />
        </div>
      ) : (
        column
      )}
    </div>
  );
};

const columnLook = (isSelf: boolean) =>
  `flex min-w-0 max-w-full flex-col ${isSelf ? 'items-end' : 'items-start'}`;

/** The area for a long press: the bubble and everything around it. */
const MessageColumn = ({ message, actions = {}, showsReadStatus = false, ...props }: ChatMessageRowProps) => {
  const { open, openMenu, retry, convertVoice, showReaders } = actions;
  const { isSelf, kind, translatedText, voiceText } = message;
  const bubble = useRef<HTMLDivElement>(null);
  const hasMenu = openMenu !== undefined && menuAllowed(message);
  const press = useGesture<HTMLDivElement>({
    hold() {
      if (!hasMenu || !bubble.current) return false;
      lightHaptic();
      openMenu(message, bubble.current.getBoundingClientRect());
      return true;
    },
  });
  const { form, content } = messageContent(message, props);
  const bubbleView = (
    <MessageBubble
      ref={bubble}
      message={message}
      form={form}
      showsReadStatus={showsReadStatus}
      onTap={open && opensOnTap(message) ? () => open(message) : undefined}
      hasMenu={hasMenu}
      onRetry={retry && (() => retry(message))}
    >
      {content}
    </MessageBubble>
  );
  return (
    <div ref={press} className={`select-none ${columnLook(isSelf)}`}>
      {isInGroup(message) && !isSelf && (
        <SenderLine name={message.senderName} isOfficial={props.isSenderOfficial} />
      )}
      {kind === 'voice' ? (
        <div className={`flex max-w-full items-center gap-10 ${isSelf ? 'flex-row-reverse' : ''}`}>
          {bubbleView}
          {convertVoice && !voiceText && (
            <VoiceToTextButton isBusy={props.isConvertingVoice} onTap={() => convertVoice(message)} />
          )}
        </div>
      ) : (
        bubbleView
      )}
      {translatedText && <MessageExtraRow icon={TranslationIcon} text={translatedText} />}
      {voiceText && <MessageExtraRow icon={VoiceTextIcon} text={voiceText} />}
      {showsReadStatus && isSelf && isInGroup(message) && (
        <GroupReadStrip
          message={message}
          readers={props.readers}
          onTap={showReaders && (() => showReaders(message))}
        />
      )}
      {props.hasDownloadFailed && kind === 'file' && (
        <p className="grounded mt-5 text-10 text-danger">下载失败，点击消息重试</p>
      )}
    </div>
  );
};

const SenderLine = ({ name, isOfficial }: { name: string; isOfficial?: boolean }) => (
  <p
    data-testid="im-sender-name"
    className="mb-6 flex min-h-14 max-w-full items-center gap-4 px-5 text-10 leading-none text-secondary"
  >
    <span className="grounded truncate py-1">{name}</span>
    {isOfficial && (
      <span className="shrink-0 rounded-4 bg-accent px-4 py-2 font-bold text-on-accent">官方</span>
    )}
  </p>
);

/** Cards handle taps themselves, and texts cannot be opened. */
const opensOnTap = (message: ChatMessage) =>
  ['image', 'video', 'voice', 'file', 'merger'].includes(message.kind) || isBusinessNotice(message);
