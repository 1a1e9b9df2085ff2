import type { ReactNode } from 'react';
import { type ChatMessage, UNSUPPORTED } from '@/chat_service/messages/chat_message';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import { cardOf } from '../cards/cards';
import { FileContent } from './file_content';
import { PictureContent, VideoContent } from './media_content';
import { MergedContent } from './merged_content';
import { VoiceContent } from './voice_content';

/**
 * - `text` has the time on its last line, or below if that is full.
 * - `strip` has the time to the right of the content.
 * - `media`, `sticker`, `card` and `brandCard` have no frame. The time is drawn over them.
 * - `record` has the time below.
 */
export type BubbleForm = 'text' | 'strip' | 'media' | 'sticker' | 'card' | 'brandCard' | 'record';

/** The state of the file of a message. */
export interface MessageFileState {
  /** Download progress in percent. */
  downloadPercent?: number;
  /** The voice message is playing. */
  isPlaying?: boolean;
}

/** The content of a bubble and the form of the bubble. */
export function messageContent(
  message: ChatMessage,
  { downloadPercent, isPlaying = false }: MessageFileState,
): { form: BubbleForm; content: ReactNode } {
  const { kind, text, isSelf, status } = message;
  switch (kind) {
    case 'face':
      return { form: 'text', content: <span className="text-22">{text || '[表情]'}</span> };
    case 'image':
      return { form: 'media', content: <PictureContent message={message} /> };
    case 'video':
      return { form: 'media', content: <VideoContent message={message} /> };
    case 'merger':
      return { form: 'record', content: <MergedContent message={message} /> };
    case 'voice': {
      const state = { isPlaying, isLoading: downloadPercent !== undefined };
      return {
        form: 'strip',
        content: <VoiceContent seconds={message.duration} isOwn={isSelf} {...state} />,
      };
    }
    case 'file': {
      const progress = status === 'sending' ? message.progress : downloadPercent;
      const { fileName = '', fileSize } = message;
      return {
        form: 'strip',
        content: <FileContent name={fileName} size={fileSize} isOwn={isSelf} progress={progress} />,
      };
    }
    case 'custom':
      return cardOf(message) ?? words(text);
    default:
      return words(text);
  }
}

const words = (text: string) => ({
  form: 'text' as const,
  content: <FoldedText text={text || UNSUPPORTED} draw={buildEmojiSpans} />,
});
