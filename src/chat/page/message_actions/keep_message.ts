import { chatService } from '@/chat_service/chat_service';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { elemTypeOf } from '@/chat_service/messages/elem_kinds';
import { callApi } from '@/core/network';

/** The backend stores a copy, which stays when the message is recalled. */
export const favoriteMessage = (message: ChatMessage) =>
  callApi('POST', '/app/favorite', '收藏消息', {
    ifLost: 'repeat',
    body: {
      conversationId: message.conversationId,
      msgKey: message.id,
      elemType: elemTypeOf[message.kind] ?? 0,
      fromName: message.senderName,
      fromAvatar: message.senderAvatar,
      msgTime: Math.floor(message.time.getTime() / 1000),
      textContent: message.text,
      fileName: message.fileName,
      fileSize: message.fileSize,
      duration: message.duration,
      originMediaUrl: chatService.fullImageUrl(message),
      originCoverUrl: message.previewUrl,
    },
  });
