import type { CSSProperties } from 'react';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import ImageIcon from '~icons/ic/round-image';
import PlayIcon from '~icons/ic/round-play-arrow';
import { MessagePicture } from './message_picture';

const BOUNDS = {
  image: { width: 220, height: 180, maxHeight: 240 },
  video: { width: 240, height: 160, maxHeight: 260 },
};

/**
 * The final size of a picture or video, known before it is loaded. `--card-width` is the maximum width of a bubble.
 */
function mediaBox(kind: 'image' | 'video', width = 0, height = 0): CSSProperties {
  const usual = BOUNDS[kind];
  if (!width || !height) return { width: `min(${usual.width}px, var(--card-width))`, height: usual.height };
  return {
    width: `clamp(120px, ${Math.round((usual.maxHeight * width) / height)}px, var(--card-width))`,
    height: `clamp(90px, calc(var(--card-width) * ${(height / width).toFixed(4)}), ${usual.maxHeight}px)`,
  };
}

export const PictureContent = ({ message }: { message: ChatMessage }) => (
  <span className="block" style={mediaBox('image', message.width, message.height)}>
    <MessagePicture
      message={message}
      placeholder={
        <span className="flex size-full flex-col items-center justify-center gap-5 bg-accent-tint text-11 text-secondary">
          <ImageIcon className="size-32 text-accent" />
          图片
        </span>
      }
      className="size-full"
    />
  </span>
);

export const VideoContent = ({ message }: { message: ChatMessage }) => (
  <span className="relative block" style={mediaBox('video', message.width, message.height)}>
    <MessagePicture
      message={message}
      placeholder={<span className="block size-full bg-accent-tint" />}
      className="size-full"
    />
    <span className="absolute top-1/2 left-1/2 flex size-44 -translate-1/2 items-center justify-center rounded-full bg-black/35 text-white">
      {message.status === 'sending' ? (
        <LoadingIndicator className="" progress={message.progress / 100} ringSize={30} />
      ) : (
        <PlayIcon className="size-30" />
      )}
    </span>
    {message.duration > 0 && (
      <span className="absolute bottom-8 left-8 rounded-full bg-black/45 px-8 py-4 text-11 leading-none font-semibold text-white tabular-nums">
        {formatMediaDuration(message.duration)}
      </span>
    )}
  </span>
);

/** 0:47, 12:05, 1:02:05 */
export function formatMediaDuration(seconds: number): string {
  if (seconds >= 86_400) return '1d+';
  const whole = Math.max(1, Math.floor(seconds));
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  const [first, ...rest] = parts[0] ? parts : parts.slice(1);
  return [first, ...rest.map((part) => String(part).padStart(2, '0'))].join(':');
}
