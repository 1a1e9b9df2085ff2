import { reaction } from 'mobx';
import { currentOrigin } from '@/core/network/origins';
import { accounts } from '@/core/session/accounts';
import { isConnected } from '../connectivity';
import { platformName } from '../device';
import { lifecycle } from '../lifecycle';
import { Connection } from './connection';
import { DeviceHistory, keepChatsOnlyOf } from './device_history';
import { readMessage } from './read_message';
import type { ChatAnswer, ChatEvent, ChatEvents, Conversation, LoginEvents, Message } from './records';

export type ChatListener = Partial<ChatEvents>;

/** Queued while nothing listens yet during sign-in. The app loads everything else anyway. */
const WAITING_EVENTS = new Set<ChatEvent[0]>(['newMessage', 'modified', 'revoked']);

/** Shared by all calls: the connection, the listeners and the local cache. */
export class ChatClient {
  readonly device = new DeviceHistory();
  readonly connection: Connection;
  userId = '';
  userSig = '';
  /** Messages that are being sent or deleted. Their arrival is not reported, because the answer says the same. */
  readonly busy = new Set<string>();
  private loginEvents?: LoginEvents;
  private readonly listeners = new Set<ChatListener>();
  private waiting: ChatEvent[] = [];
  /** The sequence number of the newest message, by conversation. */
  private readonly newest = new Map<string, number>();
  private stopWaking = () => {};

  constructor(pace?: number, origin = currentOrigin) {
    this.connection = new Connection(
      () => `${origin().replace(/^http/, 'ws')}/chat`,
      {
        connecting: () => this.loginEvents?.connecting(),
        connected: () => this.loginEvents?.connected(),
        connectFailed: (code, text) => this.loginEvents?.connectFailed(code, text),
        kickedOffline: () => this.loginEvents?.kickedOffline(),
        userSigExpired: () => this.loginEvents?.userSigExpired(),
        reconnected: () => this.tell(['reconnected']),
        event: (event) => this.take(event),
      },
      pace,
    );
  }

  start(on: LoginEvents) {
    this.loginEvents = on;
    this.stopWaking();
    this.stopWaking = reaction(
      () => lifecycle.state === 'resumed' && isConnected(),
      (isAwake) => isAwake && this.connection.check(),
    );
  }

  stop() {
    this.leave();
    this.stopWaking();
    this.loginEvents = undefined;
  }

  async enter(userId: string, userSig: string): Promise<ChatAnswer> {
    if (userId !== this.userId) {
      this.leave();
      await this.device.open(userId);
    }
    const { code, desc, data } = await this.connection.login({ userId, userSig, device: deviceName() });
    if (!data) return { code, desc };
    Object.assign(this, { userId, userSig });
    await this.device.belongTo(data.archive);
    void this.forgetFormerUsers().catch(() => undefined);
    return { code, desc };
  }

  private async forgetFormerUsers() {
    const present = await accounts.entries();
    await keepChatsOnlyOf([this.userId, ...present.map(({ imUserId }) => imUserId)]);
  }

  leave() {
    this.connection.logout();
    this.userId = '';
    this.userSig = '';
    this.waiting = [];
    this.newest.clear();
  }

  /** Calls the gateway. The caller continues before any later event is published. */
  ask<T = void>(call: string, args: object = {}, ownId?: string): Promise<ChatAnswer<T>> {
    return this.connection.call(call, args, ownId) as Promise<ChatAnswer<T>>;
  }

  listen(listener: ChatListener): () => void {
    this.listeners.add(listener);
    if (listener.newMessage) {
      const { waiting } = this;
      this.waiting = [];
      for (const event of waiting) this.tell(event);
    }
    return () => this.listeners.delete(listener);
  }

  tell([name, ...told]: ChatEvent) {
    const listeners = [...this.listeners].filter((listener) => listener[name]);
    if (!listeners.length && WAITING_EVENTS.has(name)) this.waiting.push([name, ...told] as ChatEvent);
    for (const listener of listeners) {
      try {
        (listener[name] as (...told: unknown[]) => void)(...told);
      } catch (error) {
        console.error(`A listener failed at ${name}`, error);
      }
    }
  }

  /** Adds local notes to the messages and caches them. */
  adopt(messages: Message[]): Message[] {
    const complete = messages.map(this.complete);
    this.device.keep(complete);
    return complete;
  }

  adoptConversations(conversations: Conversation[]): Conversation[] {
    return conversations.map((conversation) => {
      const { id, lastMessage } = conversation;
      if (!lastMessage) return conversation;
      this.newest.set(id, Number(lastMessage.seq));
      return { ...conversation, lastMessage: this.complete(lastMessage) };
    });
  }

  /** The sequence number of a conversation's newest message, as far as known. */
  newestOf = (conversationId: string) => this.newest.get(conversationId);

  complete = (message: Message): Message => ({
    ...readMessage(message),
    localCustomData: this.device.noteOn(message.msgId),
  });

  private take(event: ChatEvent) {
    if (event[0] === 'newMessage' || event[0] === 'modified') {
      const [name, message] = event;
      // The answer to sending the message replaces this placeholder. After a deletion it stays.
      if (name === 'newMessage' && this.busy.has(message.msgId)) return this.device.remove([message]);
      this.tell([name, this.adopt([message])[0]!]);
    } else if (event[0] === 'added' || event[0] === 'changed') {
      this.tell([event[0], this.adoptConversations(event[1])]);
    } else this.tell(event);
  }
}

const deviceName = () => (platformName() === 'ios' ? 'iPhone' : 'Android');
