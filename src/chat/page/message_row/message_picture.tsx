import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { fileStore } from '@/platform/file_store';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';

interface MessagePictureProps {
  message: ChatMessage;
  placeholder: ReactNode;
  className: string;
}

/** The thumbnail of a picture, or the cover of a video. */
export const MessagePicture = observer(({ message, placeholder, className }: MessagePictureProps) => {
  const file = fileOnDevice(message);
  const [undrawable, setUndrawable] = useState<string>();
  const alt = message.kind === 'video' ? '视频' : '图片';
  if (file && file.address !== undrawable) {
    return (
      <img
        src={file.address}
        alt={alt}
        draggable={false}
        onError={() => setUndrawable(file.address)}
        className={`block object-cover ${className}`}
      />
    );
  }
  return (
    <NetworkImageView
      url={message.kind === 'video' ? message.previewUrl : message.url}
      namespace="im_message"
      scope="account"
      cacheKey={message.mediaKey ?? message.id}
      alt={alt}
      placeholder={placeholder}
      className={className}
    />
  );
});

/** Own files are shown from the device, without a download. */
function fileOnDevice({ kind, thumbnailPath = '', localPath = '' }: ChatMessage) {
  return fileStore.now(thumbnailPath) ?? (kind === 'image' ? fileStore.now(localPath) : undefined);
}
