import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject } from '@/core/values/readers';
import type { Message } from '@/platform/chat_sdk/records';
import { chatService } from './chat_service';
import type { ChatMessage } from './messages/chat_message';

interface Unsent {
  message: ChatMessage;
  /** The chat service's own record of it. */
  created: Message;
  /** It failed only because the chat could not be reached. */
  isStranded: boolean;
}

type Kept = Omit<Unsent, 'message'> & Pick<ChatMessage, 'width' | 'height'>;

const copy = accountCopy<Kept[]>('im_unsent_messages', (stored) =>
  Array.isArray(stored)
    ? stored.filter((kept) => isJsonObject(kept) && isJsonObject(kept.created))
    : undefined,
);

/**
 * Own messages that are still to be sent, also while their chat is closed. Those that failed outlive a restart;
 * for those on their way the chat client takes care of that.
 */
class UnsentMessages {
  private held: Map<string, Unsent> | undefined;

  constructor() {
    new SessionScope(() => {
      this.held = undefined;
    });
  }

  in(conversationId: string): ChatMessage[] {
    return this.all
      .map(({ message }) => message)
      .filter((message) => message.conversationId === conversationId);
  }

  get stranded(): ChatMessage[] {
    return this.all.filter(({ isStranded }) => isStranded).map(({ message }) => message);
  }

  put(message: ChatMessage, isStranded = false) {
    const before = this.byId.get(message.id);
    const created = before?.created ?? chatService.findSdkMessage(message.id);
    this.byId.set(message.id, { message, created, isStranded });
    if (hasFailed(before) || message.status === 'failed') this.keep();
  }

  /** False when the message was sent. */
  remove(id: string): boolean {
    const before = this.all.find(({ message }) => message.id === id);
    this.byId.delete(id);
    if (hasFailed(before)) this.keep();
    return before !== undefined;
  }

  /** A message that seemed lost may have arrived all the same, and then it has its place in the history. */
  private get all(): Unsent[] {
    return [...this.byId.values()].filter(({ message }) => !chatService.isInHistory(message.id));
  }

  private get byId(): Map<string, Unsent> {
    this.held ??= new Map((copy.read() ?? []).map((kept) => [kept.created.msgId, restore(kept)]));
    return this.held;
  }

  private keep() {
    copy.keep(
      this.all
        .filter(hasFailed)
        .map(({ message: { width, height }, ...unsent }) => ({ ...unsent, width, height })),
    );
  }
}

export const unsentMessages = new UnsentMessages();

const hasFailed = (unsent: Unsent | undefined) => unsent?.message.status === 'failed';

const restore = ({ width, height, ...kept }: Kept): Unsent => ({
  ...kept,
  message: { ...chatService.read(kept.created), width, height, status: 'failed' },
});
