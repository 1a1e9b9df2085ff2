import { observer } from 'mobx-react-lite';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { chatBackgroundStore } from './chat_background_store';

/** The picture behind a chat. It keeps its size when the keyboard shrinks the page. */
export const ChatBackground = observer(({ conversationId }: { conversationId: string }) => {
  const url = chatBackgroundStore.effectiveBackground(conversationId);
  if (!url) return null;
  return (
    <div
      aria-hidden="true"
      data-backdrop
      className="pointer-events-none absolute inset-0 -z-1 overflow-hidden"
    >
      <NetworkImageView url={url} namespace="chat_background_preset" className="h-lvh w-full" />
      <div className="absolute inset-0 bg-white/50 dark:bg-black/30" />
    </div>
  );
});
