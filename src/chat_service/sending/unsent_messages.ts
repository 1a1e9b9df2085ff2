import { observable } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { accountCache, accountKeysFrom, PAID } from '@/core/storage/cache_store';
import { isJsonObject } from '@/core/values/readers';
import type { Message } from '@/platform/chat_sdk/records';
import { chatService } from '../chat_service';
import type { ChatMessage } from '../messages/chat_message';
import { readGiftCard } from '../messages/payloads/gifts_and_stickers';

export interface Unsent {
  /** Shown in the chat as "sending", or as "failed" once it was refused. */
  message: ChatMessage;
  /** The chat service's own record. */
  created: Message;
  /** The user has deleted the message, but the chat service may have received it. */
  isDeleted?: boolean;
}

interface Kept extends Omit<Unsent, 'message'>, Pick<ChatMessage, 'width' | 'height' | 'status'> {
  /** Earlier versions kept waiting messages as "failed" with this mark. */
  isStranded?: boolean;
}

const KEYS = 'im_unsent_';

export const isGift = ({ payload }: ChatMessage) => readGiftCard(payload) !== undefined;

/** Deleted messages have keys of their own, so that other windows no longer find and send them. */
const keyOf = ({ message, isDeleted }: Omit<Unsent, 'created'>) =>
  (isGift(message) ? PAID : '') + KEYS + (isDeleted ? 'deleted_' : '') + message.id;

const isOnDevice = (unsent: Unsent) => accountCache.read(keyOf(unsent)) !== undefined;

/** The user's unsent messages. They are kept on the device, where the user's other windows can remove them. */
class UnsentMessages {
  private loaded: Map<string, Unsent> | undefined;
  /** Messages that are only in memory, because the device was full. */
  private readonly unkept = new Set<string>();

  constructor() {
    new SessionScope(() => {
      this.loaded = undefined;
      this.unkept.clear();
    });
  }

  /** Oldest first. */
  get all(): Unsent[] {
    return [...this.byId.keys()].flatMap((id) => this.find(id) ?? []).sort(byAge);
  }

  /** The messages that a chat shows, oldest first. */
  in(conversationId: string): ChatMessage[] {
    return this.all
      .filter(({ message, isDeleted }) => message.conversationId === conversationId && !isDeleted)
      .map(({ message }) => message);
  }

  /** Whether an unsent message needs this file. */
  needs(path: string): boolean {
    return this.all.some(({ created }) => Object.values(created.elem).includes(path));
  }

  /** Undefined if another window has sent or deleted the message. */
  find(id: string): Unsent | undefined {
    const unsent = this.byId.get(id);
    return unsent && (this.unkept.has(id) || isOnDevice(unsent)) ? unsent : undefined;
  }

  /** Adds a message, or replaces it. */
  put(unsent: Unsent) {
    const { message, created, isDeleted } = unsent;
    const { id, width, height, status } = message;
    if (isDeleted) accountCache.remove(keyOf({ message }));
    accountCache.keep(keyOf(unsent), { created, isDeleted, width, height, status });
    if (isOnDevice(unsent)) this.unkept.delete(id);
    else this.unkept.add(id);
    this.byId.set(id, unsent);
  }

  remove(id: string) {
    const unsent = this.byId.get(id);
    if (unsent) accountCache.remove(keyOf(unsent));
    this.unkept.delete(id);
    this.byId.delete(id);
  }

  /** Adds the messages that other windows have stored or deleted since. */
  loadOthers() {
    for (const unsent of readKept()) {
      const { id } = unsent.message;
      if (!this.find(id)) this.byId.set(id, unsent);
    }
  }

  private get byId(): Map<string, Unsent> {
    this.loaded ??= observable.map(
      readKept().map((unsent) => [unsent.message.id, unsent]),
      { deep: false },
    );
    return this.loaded;
  }
}

export const unsentMessages = new UnsentMessages();

function readKept(): Unsent[] {
  return [KEYS, PAID + KEYS]
    .flatMap(accountKeysFrom)
    .map((key) => accountCache.read(key))
    .filter((kept): kept is Kept => isJsonObject(kept) && isJsonObject(kept.created))
    .map(({ created, isDeleted, width, height, status, isStranded }) => ({
      message: {
        ...chatService.read(created),
        width,
        height,
        status: isStranded ? 'sending' : status,
      },
      created,
      isDeleted,
    }));
}

const byAge = ({ created: one }: Unsent, { created: other }: Unsent) =>
  one.clientTime - other.clientTime || one.random - other.random;
