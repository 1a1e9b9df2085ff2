import { makeAutoObservable, reaction } from 'mobx';
import { chatLogin } from '@/chat_service/login/chat_login';
import { newMessages } from '@/chat_service/message_news';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { isBusinessNotice, readBusinessNotice } from '@/chat_service/messages/payloads/business_notice';
import { readGiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { isInGroup } from '@/chat_service/messages/summaries';
import { currentConversation } from '@/chat_service/open_conversation/current_conversation';
import { session } from '@/core/session/session';
import { SessionScope } from '@/core/session/session_scope';
import { AppError } from '@/core/values/errors';
import { lifecycle } from '@/platform/lifecycle';
import { loadGifts } from '../gift_item';
import { fetchPendingEffects, type PendingEffect, reportShownEffects } from './pending_effects';
import { type RewardEffect, readRewardEffect } from './reward_effect';

const MAX_WAITING = 3;
const CATALOGUE_AGE = 60_000;

/** The queue of gift effects. */
class RewardEffects {
  current: RewardEffect | undefined;
  /** The number of effects shown so far. */
  count = 0;
  private waiting: readonly RewardEffect[] = [];
  /** The gifts from reviews that have been queued already. */
  private readonly known = new Set<string>();
  private readonly scope = new SessionScope(() => {
    this.known.clear();
    this.waiting = [];
    this.current = undefined;
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Called once at start-up. */
  start() {
    newMessages.listen(this.take);
    reaction(
      () => lifecycle.state === 'resumed' && chatLogin.state === 'online',
      (isThere) => isThere && this.lookForPending(),
      { fireImmediately: true },
    );
    reaction(() => lifecycle.state, this.begin);
  }

  /** If the queue is full, the oldest effect is dropped. */
  enqueue(effect: RewardEffect) {
    this.waiting = [...this.waiting, effect].slice(-MAX_WAITING);
    this.begin();
  }

  /**
   * Plays the gift of a message. Never shows texts from the message, because anyone can forge them: the
   * sender is verified, and the gift must be in the shop.
   */
  async play({ payload, senderName }: ChatMessage) {
    const gift = readGiftCard(payload);
    const gifts = await this.scope.recent('gifts', CATALOGUE_AGE, loadGifts);
    const sold = gifts.find(({ id }) => id === gift?.giftId);
    if (!gift || !sold) throw new AppError('礼物已下架，动效无法播放');
    const { name: giftName, pictureUrl: pngOssId, svgaUrl: svgaOssId } = sold;
    // Gifts are sold one at a time.
    this.enqueue(readRewardEffect({ ...gift, quantity: 1, giftName, pngOssId, svgaOssId, senderName }));
  }

  /** Called when the current effect has ended. */
  showNext() {
    this.current = undefined;
    this.begin();
  }

  /** Waits while the app is in the background. */
  private begin() {
    if (this.current || !this.waiting.length || lifecycle.state !== 'resumed') return;
    [this.current, ...this.waiting] = this.waiting;
    this.count += 1;
  }

  private take(message: ChatMessage) {
    if (isBusinessNotice(message)) {
      if (readBusinessNotice(message).bizType === 'ORDER_REVIEW_GIFT') this.lookForPending();
      return;
    }
    const gift = message.isSelf ? undefined : readGiftCard(message.payload);
    if (!gift) return;
    const isForMe = !isInGroup(message) || gift.receiverImUserId === session.imUserId;
    if (isForMe || message.conversationId === currentConversation.id) {
      this.play(message).catch(() => undefined);
    }
  }

  /** A failed request is repeated on the next occasion. */
  private lookForPending() {
    if (lifecycle.state !== 'resumed') return;
    this.scope.reload('pending', fetchPendingEffects, this.show).catch(() => undefined);
  }

  private show(pending: PendingEffect[]) {
    if (!pending.length) return;
    for (const { giftNo, effect } of pending) {
      if (effect && !this.known.has(giftNo)) this.enqueue(effect);
      this.known.add(giftNo);
    }
    // Includes known gifts: if they are still pending, the earlier report was lost.
    reportShownEffects(pending.map(({ giftNo }) => giftNo)).catch(() => undefined);
  }
}

export const rewardEffects = new RewardEffects();

export const enqueueRewardEffect = rewardEffects.enqueue;
