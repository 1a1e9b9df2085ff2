import { FetchOnce } from '@/core/session/fetch_once';
import { currentChatUserId } from '@/core/session/session';
import { SessionScope } from '@/core/session/session_scope';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import {
  type ChatTarget,
  elemTypes,
  type HistoryQuery,
  type Message,
  type Receipt,
} from '@/platform/chat_sdk/records';
import { ChatOperationError, checkSdkResult } from './chat_errors';
import { type ConversationTarget, conversationIdOf } from './conversations/conversation';
import { imConfig } from './login/im_runtime_config';
import { historyChanges, messageChanges } from './message_news';
import type { ChatMessage } from './messages/chat_message';
import { pictureVersion } from './messages/media_fields';
import { toChatMessage } from './messages/to_chat_message';
import { chatPreferences } from './preferences/chat_preferences';

export interface HistoryPage {
  /** Newest first. */
  messages: ChatMessage[];
  /** There are no more messages in this direction. */
  finished: boolean;
}

type HistoryStep = Omit<HistoryQuery, keyof ChatTarget>;

const MOST_KNOWN = 5000;
const MOST_RECEIPTS = 30;

export const sdkTarget = ({ type, targetId }: ConversationTarget): ChatTarget =>
  type === 'group' ? { groupId: targetId } : { userId: targetId };

/**
 * Converts messages of the chat service to `ChatMessage`. It keeps the original records, because most calls about a
 * message need them.
 */
class ChatService {
  private readonly known = new Map<string, Message>();
  /** Messages whose read receipt was sent. */
  private readonly receipted = new Set<string>();
  /** The last event that the user can have seen, by conversation. */
  private readonly seenUntil = new Map<string, number | undefined>();
  private readonly readCounts = new FetchOnce((ids) => this.askWhoRead(ids));
  private readonly scope = new SessionScope(() => {
    this.readCounts.clear();
    this.known.clear();
    this.receipted.clear();
    this.seenUntil.clear();
  });

  constructor() {
    messageChanges.listen(({ id = '', isGone }) => isGone && this.known.delete(id));
    historyChanges.listen((conversationId) => {
      for (const [id, message] of this.known)
        if (message.conversationId === conversationId) this.known.delete(id);
    });
  }

  /** Converts a message of the chat service and remembers the original. */
  read = (message: Message): ChatMessage => {
    this.known.delete(message.msgId);
    this.known.set(message.msgId, message);
    forgetOldest(this.known);
    return toChatMessage(message, { ownId: currentChatUserId() ?? '', platformIds: imConfig.platformIds });
  };

  findSdkMessage(id: string): Message {
    const message = this.known.get(id);
    if (!message) throw new ChatOperationError('定位消息', -1);
    return message;
  }

  /** Whether the message is known to have been sent. */
  isInHistory = (id: string) => Number(this.known.get(id)?.seq) > 0;

  /** Loads up to `count` messages next to the anchor, or the newest ones. */
  async loadHistoryPage(target: ConversationTarget, query: HistoryStep): Promise<HistoryPage> {
    const { messages, finished } = await this.history(target, query, '加载聊天记录');
    const read = messages.map(this.read);
    if (target.type === 'group') this.refreshReadCounts(messages);
    return { messages: read, finished: finished ?? messages.length < query.count };
  }

  /** Loads the message and its neighbours on both sides. */
  async loadAroundMessage(target: ConversationTarget, { id }: ChatMessage): Promise<ChatMessage[]> {
    const anchor = this.findSdkMessage(id);
    const [older, newer] = await Promise.all(
      (['cloudOlder', 'cloudNewer'] as const).map((from) =>
        this.history(target, { from, count: 20, anchor: id }, '定位消息'),
      ),
    );
    return [...older!.messages, anchor, ...newer!.messages].map(this.read);
  }

  /** Undefined if it does not exist or the user may not see it. */
  async findMessageById(id: string): Promise<ChatMessage | undefined> {
    const known = this.known.get(id);
    if (known) return this.read(known);
    const [found] = checkSdkResult(await this.scope.within(chatSdk.findMessages([id])), '定位消息');
    return found && this.read(found);
  }

  /** The address of the full picture. `url` is only the thumbnail. */
  fullImageUrl({ id, url }: ChatMessage): string | undefined {
    const message = this.known.get(id);
    const isPicture = message?.elemType === elemTypes.image;
    return (isPicture && pictureVersion(message.elem, 0, 2, 1)?.url) || url;
  }

  /**
   * Marks the conversation as read and sends read receipts. Failures are retried. Messages that arrive before the
   * retry stay unread.
   */
  async markRead(target: ConversationTarget): Promise<void> {
    const id = conversationIdOf(target);
    const receipts = this.sendReceipts(id).catch(() => undefined);
    this.seenUntil.set(id, chatSdk.newestEvent());
    const mark = async () => checkSdkResult(await chatSdk.markRead(id, this.seenUntil.get(id)), '标记已读');
    await this.scope.reload(`read:${id}`, mark, () => {});
    await receipts;
  }

  /** The other person of a one-to-one chat has read this message and all earlier ones. */
  markPeerRead(msgId: string) {
    const { conversationId, seq } = this.known.get(msgId) ?? {};
    for (const [id, message] of this.known) {
      const isEarlier = message.conversationId === conversationId && Number(message.seq) <= Number(seq);
      if (!isEarlier || !message.seq || !message.isSelf || message.isPeerRead) continue;
      this.known.set(id, { ...message, isPeerRead: true });
      messageChanges.notify(id, { isRead: true });
    }
  }

  /** The history of a group does not include read counts. */
  private refreshReadCounts(messages: readonly Message[]) {
    if (!chatPreferences.showReadStatus) return;
    const own = messages.filter(({ isSelf, needReadReceipt }) => isSelf && needReadReceipt);
    const ids = own.map(({ msgId }) => msgId);
    this.readCounts.forget(ids);
    void this.readCounts.request(ids);
  }

  private async askWhoRead(ids: readonly string[]): Promise<void> {
    const messages = ids.flatMap((id) => this.known.get(id) ?? []);
    notifyReceipts(checkSdkResult(await this.scope.within(chatSdk.readReceipts(messages)), '加载已读回执'));
  }

  private async sendReceipts(conversationId: string): Promise<void> {
    if (!chatPreferences.showReadStatus) return;
    const unconfirmed = [...this.known.values()]
      .filter((message) => message.conversationId === conversationId && !message.isSelf)
      .filter(({ needReadReceipt, msgId }) => needReadReceipt && !this.receipted.has(msgId))
      .sort((one, other) => Number(other.seq) - Number(one.seq))
      .slice(0, MOST_RECEIPTS);
    if (!unconfirmed.length) return;
    checkSdkResult(await this.scope.within(chatSdk.sendReadReceipts(unconfirmed)), '发送已读回执');
    for (const { msgId } of unconfirmed) this.receipted.add(msgId);
    forgetOldest(this.receipted);
  }

  private async history(target: ConversationTarget, query: HistoryQuery, operation: string) {
    const answer = await this.scope.within(chatSdk.history({ ...sdkTarget(target), ...query }));
    return checkSdkResult(answer, operation);
  }
}

export const chatService = new ChatService();

/** Publishes how many group members have read the user's messages. */
export function notifyReceipts(receipts: readonly Receipt[]) {
  for (const { msgId, readCount, unreadCount } of receipts) {
    messageChanges.notify(msgId, { readCount, unreadCount, isRead: readCount > 0 });
  }
}

function forgetOldest(kept: Map<string, unknown> | Set<string>) {
  for (const id of kept.keys()) {
    if (kept.size <= MOST_KNOWN) return;
    kept.delete(id);
  }
}
