import { observable, when } from 'mobx';
import { ownAccountChanges } from '@/core/session/current_user';
import { SessionScope } from '@/core/session/session_scope';
import { accountCache, accountKeysFrom, PAID } from '@/core/storage/cache_store';
import { isJsonObject } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { Message } from '@/platform/chat_sdk/records';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import { GIFT_RETURNED } from '../chat_error_texts';
import { ChatOperationError, checkSdkResult } from '../chat_errors';
import { chatService } from '../chat_service';
import { conversationStore } from '../conversations/conversation_store';
import { chatLogin } from '../login/chat_login';
import { messageChanges, newMessages, refusedMessages } from '../message_news';
import type { ChatMessage } from '../messages/chat_message';
import { newsIn } from '../messages/message_order';
import { readGiftCard } from '../messages/payloads/gifts_and_stickers';
import { makePlayable } from './make_playable';
import { sendOptionsFor } from './send_options';

/** `sending`: it goes out as soon as the chat can be reached. `gone`: deleted, or a gift that was returned. */
export type SendOutcome = 'sent' | 'sending' | 'failed' | 'gone';

type Size = Pick<ChatMessage, 'width' | 'height'>;

interface Unsent {
  /** As its chat shows it: "sending", or "failed" once it was refused. */
  message: ChatMessage;
  /** The chat service's own record. */
  created: Message;
  /** False when the device is full. */
  isKept: boolean;
}

interface Kept extends Pick<Unsent, 'created'>, Pick<ChatMessage, 'width' | 'height' | 'status'> {
  /** Versions before the outbox marked waiting messages with this, under the status "failed". */
  isStranded?: boolean;
}

const KEYS = 'im_unsent_';
const OPERATION = '发送消息';
const RETRY_MS = 10_000;
/** A send that takes longer is reported as still under way. */
const PATIENCE_MS = 5000;
/** No answer in time, and not logged in: neither says anything against the message. */
const UNREACHABLE = [20004, 6014];

const isUnreachable = (error: unknown) =>
  error instanceof ChatOperationError && UNREACHABLE.includes(error.code);

const keyOf = ({ id, payload }: ChatMessage) => (readGiftCard(payload) ? PAID : '') + KEYS + id;

/**
 * The user's messages that have not been sent. Each chat sends its own one after another, the oldest first. They
 * outlive a restart and are sent again until the chat service takes or refuses them; it knows each by its id, so
 * none arrives twice.
 */
class Outbox {
  private loaded: Map<string, Unsent> | undefined;
  /** The message that each chat is sending. */
  private readonly current = new Map<string, string>();
  /** Their files could not be uploaded. Until the next round they hold up no other message. */
  private readonly postponed = new Set<string>();
  /** Deleted while the chat service may have been taking them. */
  private readonly deleted = new Set<string>();
  private nextRound: ReturnType<typeof setTimeout> | undefined;
  private readonly scope = new SessionScope(() => {
    this.loaded = undefined;
    this.current.clear();
    clearTimeout(this.nextRound);
    this.nextRound = undefined;
  });

  /** The oldest first. */
  in(conversationId: string): ChatMessage[] {
    return this.all
      .map(({ message }) => message)
      .filter((message) => message.conversationId === conversationId);
  }

  /** Whether a message still has to be sent with this file of the device. */
  needs(path: string): boolean {
    return this.all.some(({ created }) => Object.values(created.elem).includes(path));
  }

  /** Shows a new message in its chat and sends it. */
  add(made: Message, size: Size): ChatMessage {
    const created = { ...made, ...this.placeFor(made) };
    const message = { ...chatService.read(created), ...size };
    this.put(message, created);
    newMessages.send(message);
    void this.sendNext(message.conversationId);
    return message;
  }

  /** Sends a refused message once more. */
  resend({ id }: ChatMessage) {
    const unsent = this.unsent.get(id);
    if (unsent?.message.status !== 'failed') return;
    this.change({ ...unsent.message, status: 'sending', progress: 0 }, unsent.created);
    void this.sendNext(unsent.message.conversationId);
  }

  /** Keeps a message from being sent. Returns false when it is not in the outbox. */
  delete({ id, conversationId }: ChatMessage): boolean {
    const unsent = this.unsent.get(id);
    if (!unsent) return false;
    this.remove(id);
    messageChanges.tellGone(id);
    this.deleted.add(id);
    this.deleteSent(unsent.created);
    if (this.current.get(conversationId) === id) {
      this.current.delete(conversationId);
      void this.sendNext(conversationId);
    }
    return true;
  }

  /** For a chat that was cleared, deleted or left. */
  clear(conversationId: string) {
    for (const message of this.in(conversationId)) this.delete(message);
  }

  /** For when the chat can be reached again. */
  sendAll = () => {
    clearTimeout(this.nextRound);
    this.nextRound = undefined;
    this.postponed.clear();
    for (const id of new Set(this.all.map(({ message }) => message.conversationId))) void this.sendNext(id);
  };

  /** What became of a message, or that it still waits. */
  async outcomeOf({ id }: ChatMessage): Promise<SendOutcome> {
    const outcome = () =>
      this.unsent.get(id)?.message.status ?? (chatService.isInHistory(id) ? 'sent' : 'gone');
    const isKnown = () => outcome() !== 'sending' || chatLogin.state !== 'online';
    await when(isKnown, { timeout: PATIENCE_MS }).catch(() => undefined);
    return outcome() as SendOutcome;
  }

  private async sendNext(conversationId: string): Promise<void> {
    if (this.current.has(conversationId)) return;
    const next = this.in(conversationId).find(
      ({ id, status }) => status === 'sending' && !this.postponed.has(id),
    );
    if (!next) return;
    this.current.set(conversationId, next.id);
    const isReached = await this.send(next);
    // A deleted message has already made way for the next one.
    if (this.current.get(conversationId) !== next.id) return;
    this.current.delete(conversationId);
    if (isReached) return this.sendNext(conversationId);
  }

  /** False when the chat cannot be reached. */
  private async send(message: ChatMessage): Promise<boolean> {
    const { id } = message;
    let isUploaded = false;
    try {
      const ready = await this.upload(this.unsent.get(id)!.created);
      if (!this.find(id)) return true;
      this.put(message, ready);
      isUploaded = true;
      const sent = checkSdkResult(await chatSdk.send(ready, sendOptionsFor(ready)), OPERATION);
      if (this.deleted.has(id)) this.deleteSent(sent);
      else {
        const news = newsIn(chatService.read(sent));
        this.remove(id);
        messageChanges.tell(id, news);
      }
    } catch (error) {
      if (!this.find(id)) return true;
      if (!isUnreachable(error)) this.refuse(message, error);
      else {
        this.nextRound ??= setTimeout(this.sendAll, RETRY_MS);
        if (isUploaded) return false;
        this.postponed.add(id);
      }
    }
    return true;
  }

  private async upload(created: Message): Promise<Message> {
    if (created.elemType === 5 && !created.elem.url) await makePlayable(created.elem.path);
    return checkSdkResult(await chatSdk.upload(created), OPERATION);
  }

  /** A gift that its receiver cannot get is given back. Anything else stays in its chat as failed. */
  private refuse(message: ChatMessage, error: unknown) {
    const { id } = message;
    if (error instanceof ChatOperationError && error.code === GIFT_RETURNED) {
      this.remove(id);
      messageChanges.tellGone(id);
      ownAccountChanges.tell();
    } else {
      this.change({ ...message, status: 'failed' }, this.unsent.get(id)!.created);
      refusedMessages.send(message);
    }
    showErrorToast(error);
  }

  /** The chat service may have taken the message although its answer got lost. */
  private deleteSent(message: Message) {
    const { msgId } = message;
    const send = async () => checkSdkResult(await chatSdk.deleteMessages([message]), '删除消息');
    this.scope.reload(`delete:${msgId}`, send, () => messageChanges.tellGone(msgId)).catch(() => undefined);
  }

  /** Behind all that was said and written before, whatever the clocks say. */
  private placeFor({ conversationId, clientTime }: Message): Pick<Message, 'clientTime' | 'random'> {
    const before = this.all.at(-1)?.created ?? { clientTime: 0, random: 0 };
    const lastTime = conversationStore.conversationById(conversationId)?.lastTime?.getTime() ?? 0;
    return {
      clientTime: Math.max(clientTime, before.clientTime, lastTime / 1000),
      random: before.random + 1,
    };
  }

  private change(message: ChatMessage, created: Message) {
    this.put(message, created);
    messageChanges.tell(message.id, newsIn(message));
  }

  private put(message: ChatMessage, created: Message) {
    const { width, height, status } = message;
    accountCache.keep(keyOf(message), { created, width, height, status });
    this.unsent.set(message.id, { message, created, isKept: isOnDevice(message) });
  }

  private remove(id: string) {
    const unsent = this.unsent.get(id);
    if (unsent) accountCache.remove(keyOf(unsent.message));
    this.unsent.delete(id);
  }

  private get all(): Unsent[] {
    return [...this.unsent.keys()].flatMap((id) => this.find(id) ?? []);
  }

  /** Nothing when another window has sent or deleted it. */
  private find(id: string): Unsent | undefined {
    const unsent = this.unsent.get(id);
    return unsent?.isKept && !isOnDevice(unsent.message) ? undefined : unsent;
  }

  private get unsent(): Map<string, Unsent> {
    this.loaded ??= observable.map(
      readKept().map((unsent) => [unsent.message.id, unsent]),
      { deep: false },
    );
    return this.loaded;
  }
}

export const outbox = new Outbox();

const isOnDevice = (message: ChatMessage) => accountCache.read(keyOf(message)) !== undefined;

function readKept(): Unsent[] {
  return [KEYS, PAID + KEYS]
    .flatMap(accountKeysFrom)
    .map((key) => accountCache.read(key))
    .filter((kept): kept is Kept => isJsonObject(kept) && isJsonObject(kept.created))
    .map(({ created, width, height, status, isStranded }) => ({
      message: {
        ...chatService.read(created),
        width,
        height,
        status: isStranded ? 'sending' : status,
      },
      created,
      isKept: true,
    }))
    .sort(
      ({ created: one }, { created: other }) =>
        one.clientTime - other.clientTime || one.random - other.random,
    );
}
