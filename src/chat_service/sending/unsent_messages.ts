import { SessionScope } from '@/core/session/session_scope';
import { accountCache, accountKeysFrom, PAID } from '@/core/storage/cache_store';
import { isJsonObject } from '@/core/values/readers';
import type { Message } from '@/platform/chat_sdk/records';
import { chatService } from '../chat_service';
import type { ChatMessage } from '../messages/chat_message';
import { readGiftCard } from '../messages/payloads/gifts_and_stickers';

interface Unsent {
  message: ChatMessage;
  /** The chat service's own record of it. */
  created: Message;
  /** Nobody has refused it: it failed only because the chat could not be reached, or the app was closed. */
  isStranded: boolean;
}

/** What the device keeps of one, from which the rest can be read again. */
type Kept = Omit<Unsent, 'message'> & Pick<ChatMessage, 'width' | 'height' | 'status'>;

/** Each has a key of its own, so that two windows cannot take one from another. */
const KEYS = 'im_unsent_';

const keyOf = ({ id, payload }: ChatMessage) => (readGiftCard(payload) ? PAID : '') + KEYS + id;

/** Own messages that are still to be sent. They wait while their chat is closed, and through a restart. */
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

  isStranded({ id }: ChatMessage): boolean {
    return this.stranded.some((message) => message.id === id);
  }

  /** Whether one of them is still to be sent with this file of the device. */
  needs(path: string): boolean {
    return this.all.some(({ created }) => Object.values(created.elem).includes(path));
  }

  put(message: ChatMessage, isStranded = false) {
    const { id, width, height, status } = message;
    const created = this.byId.get(id)?.created ?? chatService.findSdkMessage(id);
    this.byId.set(id, { message, created, isStranded });
    const kept: Kept = { created, width, height, status, isStranded: isStranded || status === 'sending' };
    accountCache.keep(keyOf(message), kept);
  }

  /** False when the message was sent. */
  remove(id: string): boolean {
    const isUnsent = this.all.some(({ message }) => message.id === id);
    const unsent = this.byId.get(id);
    if (unsent) accountCache.remove(keyOf(unsent.message));
    this.byId.delete(id);
    return isUnsent;
  }

  /** A message that seemed lost may have arrived all the same, and then it has its place in the history. */
  private get all(): Unsent[] {
    return [...this.byId.values()].filter(({ message }) => !chatService.isInHistory(message.id));
  }

  private get byId(): Map<string, Unsent> {
    this.held ??= new Map(readKept().map((unsent) => [unsent.message.id, unsent]));
    return this.held;
  }
}

export const unsentMessages = new UnsentMessages();

function readKept(): Unsent[] {
  return [KEYS, PAID + KEYS]
    .flatMap(accountKeysFrom)
    .map((key) => accountCache.read(key))
    .filter((kept): kept is Kept => isJsonObject(kept) && isJsonObject(kept.created))
    .map(({ width, height, status, ...kept }) => ({
      ...kept,
      message: { ...chatService.read(kept.created), width, height, status },
    }))
    .sort(
      ({ created: one }, { created: other }) =>
        one.clientTime - other.clientTime || one.random - other.random,
    );
}
