import { messageDownloads } from '@/chat_service/message_files';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { isInGroup } from '@/chat_service/messages/summaries';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { chatPreferences } from '@/chat_service/preferences/chat_preferences';
import { debounced } from '@/core/values/tasks';
import { socialRelations } from '@/people/social_relations';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type ChatPageActions, MessageActions } from '../message_actions/message_actions';
import { MessageReaders } from '../message_actions/message_readers';
import type { MessageRowState } from '../message_row/chat_message_row';
import { voicePlayback } from '../voice/voice_playback';
import { QuotedMessages } from './quoted_messages';

export interface ChatPageForRows extends ChatPageActions {
  report(message: ChatMessage): void;
}

/** Collects the senders of rows that render together into one request. */
const SETTLING_MS = 100;

/** The state and actions of message rows, apart from the messages themselves. */
export class MessageRows {
  readonly report: ChatPageForRows['report'];
  private readonly actions: MessageActions;
  private readonly readers: MessageReaders;
  private readonly quotes: QuotedMessages;
  private readonly senders = new Set<string>();

  constructor(scope: ScreenScope, chat: OpenConversationState, page: ChatPageForRows) {
    this.report = page.report;
    this.actions = new MessageActions(scope, chat, page);
    this.readers = new MessageReaders(scope);
    this.quotes = new QuotedMessages(scope, chat);
  }

  /** Additional props of a row. Observable. */
  stateOf = (message: ChatMessage): MessageRowState => {
    const { id, senderId, isSelf } = message;
    return {
      actions: this.actions.forRows,
      quoted: this.quotes.of(message),
      downloadPercent: messageDownloads.progress.get(id),
      hasDownloadFailed: messageDownloads.failed.has(id),
      isPlaying: voicePlayback.playingId === id,
      isConvertingVoice: this.actions.isConverting(message),
      showsReadStatus: chatPreferences.showReadStatus,
      showsOwnAvatar: chatPreferences.showSelfAvatar,
      readers: this.readers.of(message),
      isSenderOfficial: !isSelf && socialRelations.findRelation(senderId)?.official,
    };
  };

  /** Loads missing data for a row. */
  complete = (message: ChatMessage) => {
    void this.quotes.find(message);
    if (!isInGroup(message)) return;
    if (!message.isSelf) this.loadSender(message.senderId);
    else if (chatPreferences.showReadStatus) void this.readers.refresh(message);
  };

  private loadSender(senderId: string) {
    if (this.senders.has(senderId)) return;
    this.senders.add(senderId);
    this.loadSenders();
  }

  private readonly loadSenders = debounced(
    SETTLING_MS,
    () => void socialRelations.resolveRelations([...this.senders]).catch(() => undefined),
  );
}
