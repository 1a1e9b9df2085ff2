import { chatPreferences } from '@/chat/service/chat_preferences';
import { messageDownloads } from '@/chat/service/message_files';
import type { ChatMessage } from '@/chat/service/messages/chat_message';
import { isInGroup } from '@/chat/service/messages/summaries';
import type { OpenConversationState } from '@/chat/service/open_conversation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type ChatPageActions, MessageActions } from '../message_actions/message_actions';
import { MessageReaders } from '../message_actions/message_readers';
import { QuotedMessages } from './quoted_messages';

/** What the page knows and its messages do not. */
export interface ChatPageForRows extends ChatPageActions {
  /** The id of the voice message that is being heard. */
  readonly playingId: string | undefined;
  isOfficial(userId: string): boolean;
}

/** All that the rows of an open chat show and do beside their messages. */
export class MessageRows {
  private readonly actions: MessageActions;
  private readonly readers: MessageReaders;
  private readonly quotes: QuotedMessages;

  constructor(
    scope: ScreenScope,
    chat: OpenConversationState,
    private readonly page: ChatPageForRows,
  ) {
    this.actions = new MessageActions(scope, chat, page);
    this.readers = new MessageReaders(scope);
    this.quotes = new QuotedMessages(scope, chat);
  }

  /** What a row is drawn with. Observable. */
  stateOf = (message: ChatMessage) => {
    const { id, senderId, isSelf } = message;
    return {
      actions: this.actions.forRows,
      quoted: this.quotes.of(message),
      downloadPercent: messageDownloads.progress.get(id),
      hasDownloadFailed: messageDownloads.failed.has(id),
      isPlaying: this.page.playingId === id,
      isConvertingVoice: this.actions.isConverting(message),
      showsReadStatus: chatPreferences.showReadStatus,
      showsOwnAvatar: chatPreferences.showSelfAvatar,
      readers: this.readers.of(message),
      isSenderOfficial: !isSelf && this.page.isOfficial(senderId),
    };
  };

  /** Fetches what a row still lacks. */
  complete = (message: ChatMessage) => {
    void this.quotes.find(message);
    const showsReaders = chatPreferences.showReadStatus && message.isSelf && isInGroup(message);
    if (showsReaders) void this.readers.refresh(message);
  };
}
