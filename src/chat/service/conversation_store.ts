import { makeAutoObservable } from 'mobx';
import { isSessionChange, SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { OperationError } from '@/core/values/errors';
import { isJsonObject, textOf } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { ChatAnswer, Conversation } from '@/platform/chat_sdk/records';
import { type ChatConversation, toChatConversation } from './conversation';

/** How far the chat service has brought the list up to date after a login. */
export type ImConversationSyncState = 'idle' | 'syncing' | 'failed';

type Drafts = Readonly<Record<string, string>>;

const TYPING_MS = 5000;

/** What was typed and not sent, by conversation. */
const draftsCopy = accountCopy<Drafts>('im_conversation_drafts', (stored) =>
  isJsonObject(stored)
    ? Object.fromEntries(Object.entries(stored).filter(([, text]) => textOf(text)) as [string, string][])
    : undefined,
);

/**
 * All chats of the signed-in user, in their order, with unread counts, drafts and who is typing. Whoever hears
 * the chat service passes on what it tells.
 */
export class ChatConversationStore {
  /** Pinned ones first, then the newest. A conversation that did not change stays the same object. */
  conversations: readonly ChatConversation[] = [];
  /** Of all chats, muted and not yet loaded ones too. */
  totalUnread = 0;
  isLoading = false;
  isLoadingMore = false;
  /** The last page has come. */
  finished = false;
  loadError: unknown;
  syncState: ImConversationSyncState = 'idle';
  /** The one-to-one chats whose other side is typing. */
  typing: ReadonlySet<string> = new Set();
  private knownDrafts: Drafts | undefined;
  private nextSeq = '0';
  /** What was heard of since the list began to load, and so is newer than the loaded pages. */
  private fresh = new Set<string>();
  private readonly typingSince = new Map<string, number>();
  private readonly typingEnds = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly scope = new SessionScope(() => this.reset());

  constructor() {
    makeAutoObservable<
      ChatConversationStore,
      'drafts' | 'knownDrafts' | 'nextSeq' | 'fresh' | 'typingSince' | 'typingEnds' | 'scope'
    >(
      this,
      {
        drafts: false,
        knownDrafts: false,
        nextSeq: false,
        fresh: false,
        typingSince: false,
        typingEnds: false,
        scope: false,
      },
      { autoBind: true, deep: false },
    );
  }

  /** Loads the list anew, as far down as it was loaded. What was there stays until then, and after a failure. */
  async reload(): Promise<void> {
    this.isLoading = true;
    this.loadError = undefined;
    await this.settle(this.scope.reload('list', this.loadAnew, () => {}));
    this.isLoading = this.scope.isBusy('list');
  }

  /** The next page, if there is one. */
  async loadMore(): Promise<void> {
    if (this.finished || this.isLoading || this.isLoadingMore) return;
    this.isLoadingMore = true;
    this.loadError = undefined;
    await this.settle(this.scope.load('list', this.loadPage, () => {}));
    this.isLoadingMore = false;
  }

  /** Only among those that are loaded. */
  conversationById(id: string): ChatConversation | undefined {
    return this.conversations.find((conversation) => conversation.id === id);
  }

  /** Asks the chat service for one that is not loaded; none when there is none or no answer. */
  async findConversation(id: string): Promise<ChatConversation | undefined> {
    const known = this.conversationById(id);
    if (known) return known;
    const answer = await this.scope.within(chatSdk.conversation(id)).catch(() => undefined);
    if (!answer?.data) return undefined;
    this.applyChanged([answer.data]);
    return this.conversationById(id);
  }

  /** New and changed ones, as the chat service tells them. */
  applyChanged(conversations: readonly Conversation[]) {
    this.put(
      conversations.map((told) => {
        const conversation = toChatConversation(told);
        return { ...conversation, draft: this.drafts[told.id] ?? conversation.draft };
      }),
    );
  }

  /** The chat service tells what is left unread by itself. */
  remove(ids: readonly string[]) {
    const gone = new Set(ids);
    for (const id of ids) {
      this.clearTypingMark(id);
      this.typingSince.delete(id);
    }
    this.conversations = this.conversations.filter(({ id }) => !gone.has(id));
    this.keepDrafts(Object.fromEntries(Object.entries(this.drafts).filter(([id]) => !gone.has(id))));
  }

  setTotalUnread(total: number) {
    this.totalUnread = Math.max(0, total);
  }

  /** Takes the marks off at once, before the chat service has heard of it. */
  markReadLocally(id: string) {
    const unread = this.conversationById(id)?.unreadCount ?? 0;
    if (!unread) return;
    this.setTotalUnread(this.totalUnread - unread);
    this.change(id, { unreadCount: 0 });
  }

  /** Keeps what was typed, exactly as it stands there; blanks alone are no draft. */
  async saveDraft(id: string, text: string): Promise<void> {
    const draft = text.trim() ? text : undefined;
    if (draft === (this.conversationById(id)?.draft ?? this.drafts[id])) return;
    const { [id]: _, ...others } = this.drafts;
    this.keepDrafts(draft ? { ...others, [id]: draft } : others);
    this.change(id, { draft });
    await chatSdk.setDraft(id, draft);
  }

  /** The other side began or stopped typing, at a time of its own clock. */
  typingChanged(id: string, isTyping: boolean, sentAtMs: number) {
    if (this.conversationById(id)?.type !== 'c2c') return;
    if (sentAtMs > 0 && sentAtMs <= (this.typingSince.get(id) ?? 0)) return;
    if (sentAtMs > 0) this.typingSince.set(id, sentAtMs);
    this.clearTypingMark(id);
    if (!isTyping) return;
    this.typing = new Set([...this.typing, id]);
    this.typingEnds.set(
      id,
      setTimeout(() => this.clearTypingMark(id), TYPING_MS),
    );
  }

  clearTypingMark(id: string) {
    clearTimeout(this.typingEnds.get(id));
    this.typingEnds.delete(id);
    if (this.typing.has(id)) this.typing = new Set([...this.typing].filter((other) => other !== id));
  }

  private get drafts(): Drafts {
    this.knownDrafts ??= draftsCopy.read() ?? {};
    return this.knownDrafts;
  }

  private keepDrafts(drafts: Drafts) {
    this.knownDrafts = drafts;
    draftsCopy.keep(drafts);
  }

  private async loadAnew() {
    const wanted = this.conversations.length;
    this.fresh = new Set();
    this.nextSeq = '0';
    this.finished = false;
    do await this.loadPage();
    while (!this.finished && this.fresh.size < wanted);
    this.conversations = this.conversations.filter(({ id }) => this.fresh.has(id));
    this.setTotalUnread(await this.ask(chatSdk.totalUnread(), '加载未读数'));
  }

  private async loadPage() {
    const page = await this.ask(chatSdk.conversations(this.nextSeq), '加载会话');
    this.applyChanged(page.list);
    this.finished = page.finished || page.nextSeq === this.nextSeq;
    this.nextSeq = page.nextSeq;
  }

  private async ask<T>(call: Promise<ChatAnswer<T>>, operation: string): Promise<T> {
    const { code, data } = await this.scope.within(call);
    if (code || data === undefined) throw new OperationError(operation, code);
    return data;
  }

  private settle(work: Promise<unknown>) {
    return work.catch((error) => {
      if (!isSessionChange(error)) this.loadError = error;
    });
  }

  private change(id: string, changes: Partial<ChatConversation>) {
    const conversation = this.conversationById(id);
    if (conversation) this.put([{ ...conversation, ...changes }]);
  }

  private put(changed: readonly ChatConversation[]) {
    const byId = new Map(this.conversations.map((conversation) => [conversation.id, conversation]));
    for (const conversation of changed) {
      this.fresh.add(conversation.id);
      byId.set(conversation.id, conversation);
    }
    this.conversations = [...byId.values()].sort(byPlace);
  }

  private reset() {
    for (const end of this.typingEnds.values()) clearTimeout(end);
    this.typingEnds.clear();
    this.typingSince.clear();
    this.typing = new Set();
    this.conversations = [];
    this.knownDrafts = undefined;
    this.nextSeq = '0';
    this.totalUnread = 0;
    this.isLoading = this.isLoadingMore = this.finished = false;
    this.loadError = undefined;
    this.syncState = 'idle';
  }
}

export const conversationStore = new ChatConversationStore();

/** Times are whole seconds, so the id settles the order of two chats that moved at once. */
const byPlace = (one: ChatConversation, other: ChatConversation) =>
  Number(other.isPinned) - Number(one.isPinned) ||
  (other.lastTime?.getTime() ?? 0) - (one.lastTime?.getTime() ?? 0) ||
  (one.id < other.id ? 1 : -1);
