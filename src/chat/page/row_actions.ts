import { pickSendTarget } from '@/chat_service/open_chat';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { reportPerson } from '@/people/person_pages';
import type { ChatInput } from './input/chat_input';
import type { MessageListModel } from './message_list/message_list_model';
import type { ChatPageForRows } from './message_list/message_rows';
import { voicePlayback } from './voice/voice_playback';

interface OpenChat {
  chat: OpenConversationState;
  input: ChatInput;
  list: MessageListModel;
}

/** Row actions that need the surrounding chat, for both the page and the sheet. */
export const rowActions = ({ chat, input, list }: OpenChat): ChatPageForRows => ({
  openQuoted: ({ replyMessageId }) => replyMessageId && void list.jumps.toMessage(replyMessageId),
  reEdit: ({ text, atUserIds }) => input.fill(text, atUserIds),
  retry: input.resend,
  reply: (message) => input.reply(message),
  holdStill: list.holdStill,
  playVoice: ({ id }, file) => void voicePlayback.toggle(id, file),
  pickForwardTarget: () => pickSendTarget({ title: '转发到', excludedConversationId: chat.id }),
  report: ({ senderId }) => void reportPerson(senderId, chat.id),
});
