import type { ChatMessage } from './chat_message';
import { excerpt } from './payloads/share_cards';

/** One line for a message outside of its chat. */
export function kindSummary({ kind, text, fileName = '' }: ChatMessage): string {
  switch (kind) {
    case 'image':
      return '[图片]';
    case 'voice':
      return '[语音]';
    case 'video':
      return '[视频]';
    case 'file':
      return `[文件] ${fileName}`;
    case 'face':
      return text || '[表情]';
    case 'merger':
      return text && text !== '聊天记录' ? `[聊天记录] ${text}` : '[聊天记录]';
    case 'custom':
      return text || '[自定义消息]';
    default:
      return text;
  }
}

/** The sender of system messages in groups. */
const CHAT_SERVICE = '@TIM#SYSTEM';

/** More than fits in a line. Long texts would fill the cache on the device. */
const MOST_IN_PREVIEW = 100;

/** The line in the conversation list. In groups it starts with the name of the sender. */
export function previewText(message: ChatMessage): string {
  if (message.status === 'revoked') return revokeText(message);
  const { kind, senderId, senderName, isSelf } = message;
  const summary = excerpt(kindSummary(message).replace(/\s+/g, ' ').trim(), MOST_IN_PREVIEW);
  const isNamed = isInGroup(message) && !isSelf && kind !== 'system' && senderId !== CHAT_SERVICE;
  return isNamed ? `${senderName}: ${summary}` : summary;
}

export const revokeText = (message: ChatMessage) =>
  `${message.revokedBy ?? likelyRevoker(message)}撤回了一条消息`;

export const isInGroup = ({ conversationId }: Pick<ChatMessage, 'conversationId'>) =>
  conversationId.startsWith('group_');

/** Used until the chat service says who recalled it. */
function likelyRevoker(message: ChatMessage): string {
  if (message.isSelf) return '您';
  return isInGroup(message) ? message.senderName : '对方';
}
