import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { Tappable } from '@/ui_kit/basics/tappable';
import { useGesture } from '@/ui_kit/gestures';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { lightHaptic } from '@/ui_kit/theme/haptics';

/** The avatar of the sender. */
export const MessageAvatar = ({ message }: { message: ChatMessage }) => (
  <InitialAvatar
    id={message.senderId}
    name={message.senderName}
    url={message.senderAvatar}
    size={34}
    emptyLetter="用"
  />
);

interface SenderButtonProps {
  message: ChatMessage;
  onTap: (message: ChatMessage) => void;
  onHold?: (message: ChatMessage) => void;
}

export const SenderButton = ({ message, onTap, onHold }: SenderButtonProps) => {
  const press = useGesture<HTMLButtonElement>({
    hold() {
      if (!onHold) return false;
      lightHaptic();
      onHold(message);
      return true;
    },
  });
  return (
    <Tappable
      ref={press}
      label={message.senderName}
      className="tap self-start rounded-full"
      onTap={() => onTap(message)}
    >
      <MessageAvatar message={message} />
    </Tappable>
  );
};
