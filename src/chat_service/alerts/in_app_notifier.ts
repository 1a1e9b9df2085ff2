import { makeAutoObservable, reaction } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { isOperationRunning } from '@/core/values/keyed_operations';
import { vibrate } from '@/platform/haptics';
import { lifecycle } from '@/platform/lifecycle';
import { isMicrophoneOpen } from '@/platform/sound_recording';
import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { type ChatConversation, parseConversationId } from '../conversations/conversation';
import { conversationStore } from '../conversations/conversation_store';
import { imConfig } from '../login/im_runtime_config';
import { messageChanges, newMessages } from '../message_news';
import type { ChatMessage } from '../messages/chat_message';
import { isBusinessNotice, readBusinessNotice } from '../messages/payloads/business_notice';
import {
  readOrderProgressCard,
  readOrderQuoteCard,
  readOrderSplitCard,
} from '../messages/payloads/order_cards';
import { type CardType, cardTypeOf, payloadType } from '../messages/payloads/payload';
import { isInGroup, kindSummary } from '../messages/summaries';
import { currentConversation } from '../open_conversation/current_conversation';
import { chatPreferences } from '../preferences/chat_preferences';
import { playInAppMessageSound } from './message_sound';

/** A new message below the header of whatever page is open. */
export interface MessageBanner {
  messageId: string;
  conversationId: string;
  title: string;
  /** Who said it in a group, else "". */
  sender: string;
  summary: string;
  avatar: string | undefined;
  /** The platform said it, and it is no chat to answer in. */
  isNotice: boolean;
  /** In how many further chats something was said meanwhile. */
  others: number;
}

interface Doors {
  openChat(conversationId: string): unknown;
  /** Lays a sheet to answer in over whatever is open; fulfilled once that has closed. */
  openQuickReply(conversation: ChatConversation): Promise<unknown>;
  /** Whether the page on the screen is the one of this order, quote or whatever else has the id. */
  isInSight(subjectId: string): boolean;
}

const SHOWN_MS = 5000;
const PAUSE_MS = 80;
/** The platform tells of one step of an order with a notice and with a card. */
const SAME_EVENT_MS = 3000;

/** Lets the user hear of messages in chats that are not on the screen, while the app is. */
class InAppMessageNotifier {
  /** The one to be seen now. */
  banner: MessageBanner | undefined;
  private waiting: readonly MessageBanner[] = [];
  /** What the last banner was about, and when it came. */
  private lastEvent = { subjectId: '', at: 0 };
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isReplying = false;
  private doors: Doors | undefined;

  constructor() {
    makeAutoObservable<InAppMessageNotifier, 'waiting' | 'lastEvent' | 'timer' | 'isReplying' | 'doors'>(
      this,
      { waiting: false, lastEvent: false, timer: false, isReplying: false, doors: false },
      { autoBind: true, deep: false },
    );
    new SessionScope(() => {
      this.waiting = [];
      this.dismiss();
    });
  }

  /** Start-up calls this once, with the ways into a chat. */
  start(doors: Doors) {
    this.doors = doors;
    newMessages.listen(this.take);
    messageChanges.listen(({ id, news, isGone }) => {
      if (isGone || news?.status === 'revoked') this.forget(({ messageId }) => messageId === id);
    });
    reaction(
      () => currentConversation.id,
      (openedId) => this.forget(({ conversationId }) => conversationId === openedId),
    );
  }

  dismiss() {
    clearTimeout(this.timer);
    this.banner = undefined;
    this.timer = setTimeout(this.showNext, PAUSE_MS);
  }

  async tap() {
    const { banner, doors } = this;
    this.dismiss();
    if (!banner || !doors) return;
    if (banner.isNotice) doors.openChat(banner.conversationId);
    else if (!this.isReplying) await this.reply(banner.conversationId, doors);
  }

  private async reply(conversationId: string, { openQuickReply }: Doors) {
    this.isReplying = true;
    try {
      const conversation = await conversationStore.findConversation(conversationId);
      if (conversation) await openQuickReply(conversation);
      else showWarningToast('该会话暂时打不开');
    } catch (error) {
      showErrorToast(error);
    } finally {
      this.isReplying = false;
    }
  }

  private async take(message: ChatMessage) {
    // What becomes of the conversation is told right behind the message.
    await null;
    const conversation = conversationStore.conversationById(message.conversationId);
    if (lifecycle.state !== 'resumed' || !isWorthTelling(message, conversation)) return;
    const subjectId = subjectOf(message);
    if (this.isKnown(subjectId)) return;
    this.lastEvent = { subjectId, at: performance.now() };
    const { inAppBannerEnabled, inAppSoundEnabled, inAppVibrateEnabled, soundKey } = chatPreferences;
    if (inAppVibrateEnabled && !isMicrophoneOpen()) vibrate('notice');
    if (inAppSoundEnabled && !isMicrophoneOpen()) void playInAppMessageSound(soundKey);
    const banner = bannerOf(message, conversation);
    if (inAppBannerEnabled && (banner.isNotice || !currentConversation.isListShown)) this.add(banner);
  }

  /** The user sees it happen, or has just been told. */
  private isKnown(subjectId: string) {
    const { lastEvent, doors } = this;
    const isTold = lastEvent.subjectId === subjectId && performance.now() - lastEvent.at < SAME_EVENT_MS;
    return subjectId !== '' && (isTold || doors?.isInSight(subjectId));
  }

  /** The next word of the same chat takes the place of the last. Others wait, the newest of each chat. */
  private add(banner: MessageBanner) {
    if (this.banner?.conversationId === banner.conversationId) return this.show(banner);
    const others = this.waiting.filter(({ conversationId }) => conversationId !== banner.conversationId);
    this.waiting = [...others, banner];
    if (!this.banner) this.showNext();
  }

  /** Whoever opens a chat sees there what came, and what was taken back is nobody's business. */
  private forget(isOver: (banner: MessageBanner) => boolean) {
    this.waiting = this.waiting.filter((banner) => !isOver(banner));
    if (this.banner && isOver(this.banner)) this.dismiss();
  }

  /** However much has come meanwhile, one more banner tells of it. */
  private showNext() {
    const unread = this.waiting.filter(isUnread);
    const newest = unread.at(-1);
    this.waiting = [];
    if (newest) this.show({ ...newest, others: unread.length - 1 });
  }

  private show(banner: MessageBanner) {
    clearTimeout(this.timer);
    this.banner = banner;
    this.timer = setTimeout(this.dismiss, SHOWN_MS);
  }
}

export const inAppNotifier = new InAppMessageNotifier();

/** It may have been read on another device while it waited. Notices never count as unread chats. */
const isUnread = ({ conversationId, isNotice }: MessageBanner) =>
  isNotice || conversationStore.conversationById(conversationId)?.unreadCount !== 0;

/** The id of the order or quote that a message of the platform is about, "" for all others. */
function subjectOf(message: ChatMessage): string {
  if (isBusinessNotice(message)) return readBusinessNotice(message).targetId;
  const { payload } = message;
  const order = readOrderProgressCard(payload) ?? readOrderSplitCard(payload);
  return order?.orderId ?? readOrderQuoteCard(payload)?.quoteId ?? '';
}

function isWorthTelling(message: ChatMessage, conversation: ChatConversation | undefined): boolean {
  const { isSelf, kind, payload, conversationId, isHidden } = message;
  if (isSelf || isHidden || conversationId === currentConversation.id) return false;
  if (kind === 'system' && (!Object.keys(payload).length || isOwnNotice(message))) return false;
  const card = cardTypeOf(payload);
  return !conversation?.doNotDisturb || (card !== undefined && isLoud[card]);
}

/** Gifts and money reach people even where they muted the conversation. */
const isLoud: Record<CardType, boolean> = {
  px_sticker: false,
  px_card: false,
  px_moment: false,
  px_mini_program: false,
  px_order_progress: false,
  px_order_quote: false,
  px_order_split: false,
  px_gift: true,
  px_red_packet: true,
  px_transfer: true,
  px_wallet_tip: true,
};

/** What the user publishes in a group comes back as words of the platform. */
const isOwnNotice = ({ conversationId, payload }: ChatMessage): boolean =>
  payloadType(payload) === 'px_group_notice' &&
  isOperationRunning(`group-notice:${parseConversationId(conversationId)?.targetId}`);

function bannerOf(message: ChatMessage, conversation: ChatConversation | undefined): MessageBanner {
  const { id, conversationId, senderId, senderName, senderAvatar, kind } = message;
  const isGroup = isInGroup(message);
  const isNotice =
    isBusinessNotice(message) || (!isGroup && senderId === imConfig.current?.businessNoticeSender);
  return {
    messageId: id,
    conversationId,
    title: isNotice ? 'Tavrel通知' : (conversation?.name ?? (isGroup ? '群聊' : senderName)),
    sender: isGroup && kind !== 'system' ? senderName : '',
    summary: kindSummary(message),
    avatar: isNotice ? undefined : (conversation?.avatar ?? senderAvatar),
    isNotice,
    others: 0,
  };
}
