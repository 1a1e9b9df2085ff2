import { makeAutoObservable, reaction } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { isOperationRunning } from '@/core/values/keyed_operations';
import { vibrate } from '@/platform/haptics';
import { lifecycle } from '@/platform/lifecycle';
import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { type ChatConversation, parseConversationId } from '../conversations/conversation';
import { conversationStore } from '../conversations/conversation_store';
import { imConfig } from '../login/im_runtime_config';
import { newMessages } from '../message_news';
import type { ChatMessage } from '../messages/chat_message';
import { isBusinessNotice } from '../messages/payloads/business_notice';
import { type CardType, cardTypeOf, payloadType } from '../messages/payloads/payload';
import { isInGroup, kindSummary } from '../messages/summaries';
import { currentConversation } from '../open_conversation/current_conversation';
import { chatPreferences } from '../preferences/chat_preferences';
import { playInAppMessageSound } from './message_sound';

/** A new message at the upper edge of the screen. */
export interface MessageBanner {
  conversationId: string;
  title: string;
  /** Who said it in a group, else "". */
  sender: string;
  summary: string;
  avatar: string | undefined;
  /** The platform said it, and it is no chat to answer in. */
  isNotice: boolean;
}

interface Doors {
  openChat(conversationId: string): unknown;
  /** Lays a sheet to answer in over whatever is open; fulfilled once that has closed. */
  openQuickReply(conversation: ChatConversation): Promise<unknown>;
}

const SHOWN_MS = 5000;
const PAUSE_MS = 80;

/** Lets the user hear of messages in chats that are not on the screen, while the app is. */
class InAppMessageNotifier {
  /** The one to be seen now. */
  banner: MessageBanner | undefined;
  private waiting: readonly MessageBanner[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isReplying = false;
  private doors: Doors | undefined;

  constructor() {
    makeAutoObservable<InAppMessageNotifier, 'waiting' | 'timer' | 'isReplying' | 'doors'>(
      this,
      { waiting: false, timer: false, isReplying: false, doors: false },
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
    reaction(() => currentConversation.id, this.forget);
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
    const { inAppBannerEnabled, inAppSoundEnabled, inAppVibrateEnabled, soundKey } = chatPreferences;
    if (inAppVibrateEnabled) vibrate('notice');
    if (inAppSoundEnabled) void playInAppMessageSound(soundKey);
    if (inAppBannerEnabled) this.add(bannerOf(message, conversation));
  }

  /** Of each conversation only the newest waits. */
  private add(banner: MessageBanner) {
    const others = this.waiting.filter(({ conversationId }) => conversationId !== banner.conversationId);
    this.waiting = [...others, banner];
    if (!this.banner) this.showNext();
  }

  /** Whoever opens a chat sees there what came. */
  private forget(openedId: string | undefined) {
    this.waiting = this.waiting.filter(({ conversationId }) => conversationId !== openedId);
    if (this.banner && this.banner.conversationId === openedId) this.dismiss();
  }

  private showNext() {
    const next = this.waiting.at(-1);
    if (!next) return;
    clearTimeout(this.timer);
    this.waiting = this.waiting.slice(0, -1);
    this.banner = next;
    this.timer = setTimeout(this.dismiss, SHOWN_MS);
  }
}

export const inAppNotifier = new InAppMessageNotifier();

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
  const { conversationId, senderId, senderName, senderAvatar, kind } = message;
  const isGroup = isInGroup(message);
  const isNotice =
    isBusinessNotice(message) || (!isGroup && senderId === imConfig.current?.businessNoticeSender);
  return {
    conversationId,
    title: isNotice ? 'Tavrel通知' : (conversation?.name ?? (isGroup ? '群聊' : senderName)),
    sender: isGroup && kind !== 'system' ? senderName : '',
    summary: kindSummary(message),
    avatar: isNotice ? undefined : (conversation?.avatar ?? senderAvatar),
    isNotice,
  };
}
