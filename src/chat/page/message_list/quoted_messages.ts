import { observable } from 'mobx';
import { messageChanges } from '@/chat_service/message_news';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { changedMessage } from '@/chat_service/messages/message_order';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { FetchOnce } from '@/core/session/fetch_once';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** The quoted messages of an open chat. Each is looked up once, when its reply is rendered. */
export class QuotedMessages {
  private readonly known = observable.map<string, ChatMessage>(undefined, { deep: false });
  private readonly asked = new FetchOnce((ids) => Promise.all(ids.map(this.lookUp)));

  constructor(
    scope: ScreenScope,
    private readonly chat: OpenConversationState,
  ) {
    scope.onClose(this.asked.clear);
    scope.onClose(
      messageChanges.listen(({ id = '', news = {} }) => {
        const quoted = this.known.get(id);
        if (quoted) this.known.set(id, changedMessage(quoted, news));
      }),
    );
  }

  of = ({ replyMessageId = '' }: ChatMessage) => this.known.get(replyMessageId);

  find = ({ replyMessageId = '' }: ChatMessage) => this.asked.request([replyMessageId]);

  private lookUp = async (id: string) => {
    const quoted = await this.chat.resolveMessage(id);
    if (quoted) this.known.set(id, quoted);
  };
}
