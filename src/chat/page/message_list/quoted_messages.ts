import { observable } from 'mobx';
import { messageChanges } from '@/chat_service/message_news';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { changedMessage } from '@/chat_service/messages/message_order';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** The messages that others in an open chat answer. Each is looked up once, when its answer is drawn. */
export class QuotedMessages {
  private readonly known = observable.map<string, ChatMessage>(undefined, { deep: false });
  private readonly wanted = new Set<string>();

  constructor(
    private readonly scope: ScreenScope,
    private readonly chat: OpenConversationState,
  ) {
    scope.own(
      messageChanges.listen(({ id = '', news = {} }) => {
        const quoted = this.known.get(id);
        if (quoted) this.known.set(id, changedMessage(quoted, news));
      }),
    );
  }

  of = ({ replyMessageId = '' }: ChatMessage) => this.known.get(replyMessageId);

  find = async ({ replyMessageId }: ChatMessage) => {
    if (!replyMessageId || this.wanted.has(replyMessageId)) return;
    this.wanted.add(replyMessageId);
    await this.scope.latest(
      `quoted:${replyMessageId}`,
      () => this.chat.resolveMessage(replyMessageId),
      (quoted) => quoted && this.known.set(replyMessageId, quoted),
    );
  };
}
