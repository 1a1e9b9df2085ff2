import { makeAutoObservable, when } from 'mobx';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { isSessionChange } from '@/core/session/session_scope';
import { AppError } from '@/core/values/errors';
import { showErrorToast, showInfoToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import type { ListTarget } from './reading_place';
import type { UnreadMessages } from './unread_messages';

const HIGHLIGHT_MS = 1200;
/** The number of older pages to search for a message before giving up. */
const MOST_PAGES = 40;

/** Whether the jump has not been replaced by a later one. */
type IsWanted = () => boolean;

/** The jumps in the messages of an open chat. The user's last one wins, whichever loads first. */
export class MessageJumps {
  /** Where to scroll. The view takes it at its next render. */
  target: ListTarget | undefined;
  highlightedId: string | undefined;
  /** The jump that is still loading. */
  private pending: { destination: string } | undefined;

  constructor(
    private readonly scope: ScreenScope,
    private readonly chat: OpenConversationState,
    private readonly unread: UnreadMessages,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isFindingUnread() {
    return this.pending?.destination === 'first unread';
  }

  takeTarget(): ListTarget | undefined {
    const { target } = this;
    this.target = undefined;
    return target;
  }

  /** Scrolls to new messages. Unlike `toNewest`, this does not end a jump that is still loading. */
  follow() {
    this.target = { ms: 220 };
  }

  async toNewest() {
    if (this.chat.noMoreNewer) {
      this.pending = undefined;
      return this.follow();
    }
    await this.start('newest', async (isWanted) => {
      await this.chat.returnToNewest(isWanted);
      if (isWanted()) this.target = { ms: 0 };
    });
  }

  /** Loads the message if needed, once the chat is `ready`, and highlights it for a moment. */
  toMessage(id: string, ready?: Promise<void>) {
    return this.start(id, async (isWanted) => {
      await ready;
      const isLoaded = !!this.chat.findMessage(id);
      const message = await this.chat.resolveMessage(id);
      if (message) await this.chat.locateMessage(message, isWanted);
      if (!isWanted()) return;
      if (this.chat.findMessage(id)) this.show(id, isLoaded);
      else showInfoToast('可能还没同步到这台设备，暂时定位不到原消息');
    });
  }

  toFirstUnread() {
    return this.start('first unread', async (isWanted) => {
      const first = await this.scope.whileHere(this.search(isWanted, this.unread.findFirst));
      if (!isWanted()) return;
      this.unread.visitFirst(first);
      if (!first) return showInfoToast('暂时无法定位到首条未读');
      this.show(first.id);
      lightHaptic();
    });
  }

  /** Jumps to the next mention that was not visited yet. */
  toMention() {
    const [mention] = this.unread.mentions;
    if (!mention) return undefined;
    const { seq } = mention;
    return this.start(`mention ${seq}`, async (isWanted) => {
      const find = () => this.chat.messages.find((message) => message.seq === seq);
      const found = await this.scope.whileHere(this.search(isWanted, find, seq));
      if (!isWanted()) return;
      this.unread.visitMention(seq);
      if (found) this.show(found.id);
      else showInfoToast('未找到该条@我的消息');
    });
  }

  /** Ends the jump that is still loading. If it has the same destination, an impatient user has tapped again. */
  private async start(destination: string, jump: (isWanted: IsWanted) => Promise<void>) {
    if (this.pending?.destination === destination) return;
    const started = { destination };
    this.pending = started;
    const isWanted = () => this.scope.isOpen && this.pending === started;
    try {
      await jump(isWanted);
    } catch (error) {
      if (isWanted() && !isSessionChange(error)) showErrorToast(error);
    }
    if (this.pending === started) this.pending = undefined;
  }

  private show(id: string, isAnimated = true) {
    this.target = { key: id, ms: isAnimated ? 280 : 0 };
    this.highlightedId = id;
    this.scope.timer(HIGHLIGHT_MS, () => this.endHighlight(id));
  }

  private endHighlight(id: string) {
    if (this.highlightedId === id) this.highlightedId = undefined;
  }

  /** Searches from the newest message back to the sequence number `oldest`. Throws if a page fails to load. */
  private async search(isWanted: IsWanted, find: () => ChatMessage | undefined, oldest = 0) {
    const { chat } = this;
    if (!chat.noMoreNewer && !find()) await chat.loadNewestOrThrow(isWanted);
    const isOver = () => chat.noMoreOlder || chat.messages.some(({ seq }) => seq > 0 && seq < oldest);
    for (let page = 0; page < MOST_PAGES && !find() && !isOver() && isWanted(); page++) {
      await when(() => !chat.isLoading && !chat.isLoadingOlder);
      await chat.loadOlderMessages();
      if (chat.olderFailure) throw new AppError(chat.olderFailure);
    }
    return find();
  }
}
