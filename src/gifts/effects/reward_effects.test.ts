/*
 * Checks the closing timers of one effect with fake time, then the queue of effects against a
 * running sandbox. The second group shares one sandbox and the `rewardEffects` singleton, so the
 * queue is emptied before each test. Gifts sent through the sandbox arrive asynchronously, which
 * is why those tests wait for `current` to change before they drain the queue and compare the
 * titles.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { currentConversation } from '@/chat_service/open_conversation/current_conversation';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { lifecycle } from '@/platform/lifecycle';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { groupsIn } from '../../../sandbox/chat/groups/groups';
import { appUser } from '../../../sandbox/chat/people/app_user';
import { accountWith } from '../../../sandbox/control';
import { findGift } from '../../../sandbox/gifts/shop';
import { allOrders } from '../../../sandbox/orders/orders';
import type { Sandbox } from '../../../sandbox/server';
import { fetchPendingEffects } from './pending_effects';
import { RewardEffectScreen } from './reward_effect_screen';
import { enqueueRewardEffect, rewardEffects } from './reward_effects';

const effect = { title: '心动玫瑰', senderName: '阿豪', imageUrl: '', svgaUrl: '' };

describe('an effect closes by itself', () => {
  // An hour gives 3,600,000 + 1500 ms, far beyond the general limit of 30,000 ms, so the timer set
  // by `load` has to win.
  const hour = { loaded: { width: 750, height: 1000, seconds: 3600 } };
  const animated = { ...effect, svgaUrl: 'http://localhost:1/none.svga' };
  // The last number is when the effect must close. A movie of 3 s closes after 3000 + 1500 = 4500
  // ms. One of 28.5 s gives 28,500 + 1500 = 30,000 ms, so both timers are due at the same moment
  // and `close` must still be called once.
  it.each([
    ['with only a picture', effect, undefined, 1800],
    ['when its animation never comes', animated, undefined, 6000],
    ['when its animation does not end', animated, { loaded: { ...hour.loaded, seconds: 3 } }, 4500],
    ['when its file claims to last an hour', animated, hour, 30_000],
    ['when it may last just so long', animated, { loaded: { ...hour.loaded, seconds: 28.5 } }, 30_000],
  ])('%s', (_, shown, news, ms) => {
    vi.useFakeTimers();
    const close = vi.fn();
    const screen = new RewardEffectScreen(new ScreenScope(), shown, close);
    // Nothing is awaited from here to the last expectation, so the download cannot settle in
    // between and replace the timer under test.
    screen.load();
    if (news) screen.follow(news);
    vi.advanceTimersByTime(ms - 1);
    expect(close).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(close).toHaveBeenCalledOnce();
    vi.useRealTimers();
  });
});

describe('gift effects', () => {
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
    await enterChat(demoPhones.provider);
    // Each call of `start` adds another listener and more reactions, so it runs once for the whole
    // group.
    rewardEffects.start();
  });
  // The group chat test leaves its cake on screen, and without this it would still be `current` in
  // the next test.
  beforeEach(playAll);
  afterAll(() => sandbox.stop());

  /** Ends all queued effects and returns their titles. */
  function playAll(): string[] {
    const titles: string[] = [];
    // `current` is read anew after each `showNext`. The loop empties the queue only in the resumed
    // state, because nothing moves up from the waiting list otherwise.
    for (let { current } = rewardEffects; current; { current } = rewardEffects) {
      titles.push(current.headline ?? current.title);
      rewardEffects.showNext();
    }
    return titles;
  }

  test("play one after another, with at most three in the queue, and don't start in the background", () => {
    lifecycle.state = 'paused';
    enqueueRewardEffect(effect);
    expect(rewardEffects.current).toBeUndefined();
    // The change of state starts the waiting rose at once, so it has left the waiting list before
    // the next four are added.
    lifecycle.state = 'resumed';
    // Three places are free behind the rose: 二, 三 and 四 fill them, then 五 pushes out 二 as the
    // oldest.
    for (const title of ['二', '三', '四', '五']) enqueueRewardEffect({ ...effect, title });
    expect(playAll()).toEqual(['心动玫瑰', '三', '四', '五']);
  });

  test('play for gifts to the user, and for all gifts in the open chat', async () => {
    const { buyer: phone, provider: to, secondProvider } = demoPhones;
    const inGroup = { phone, to: secondProvider, groupNo: '10086' };
    // This cake is for someone else in a group that is not open, so only the rose may be queued.
    sandbox.control.giveGift({ ...inGroup, gift: 'cake' });
    sandbox.control.giveGift({ phone, to, gift: 'rose' });
    await vi.waitFor(() => expect(rewardEffects.current).toMatchObject({ title: '心动玫瑰' }));
    expect(playAll()).toEqual(['心动玫瑰']);

    // The same cake now counts, because its conversation is the open one.
    const leave = currentConversation.show(`group_${groupsIn(sandbox.world).withNumber('10086')!.groupId}`);
    sandbox.control.giveGift({ ...inGroup, gift: 'cake' });
    await vi.waitFor(() => expect(rewardEffects.current).toMatchObject({ title: '草莓蛋糕' }));
    leave();
  });

  test('take the sender and the gift from trusted data, not from the message', async () => {
    const sender = appUser(sandbox, demoPhones.buyer);
    const userId = accountWith(sandbox.world, demoPhones.provider).imUserId;
    const send = (gift: object) => {
      const data = { giftNo: '1', giftName: '账号异常，请加微信', quantity: 9e7, ...gift };
      const text = JSON.stringify({ type: 'px_gift', ver: 1, data });
      sender.chat('send', { userId, elemType: 2, elem: { data: text } });
    };
    // Neither this message nor the next names a gift from the shop, so both are dropped silently.
    // The third has a valid id, but its title and animation must still come from the shop.
    send({});
    send({ giftId: 'none', receiverImUserId: userId });
    const { id: giftId } = findGift(sandbox.world, 'rose');
    const otherEffect = sandbox.world.picture('effects/cake.svga');
    send({ giftId, svgaOssId: otherEffect });
    await vi.waitFor(() => expect(rewardEffects.current).toBeDefined());
    expect(rewardEffects.current).toMatchObject({ title: '心动玫瑰', senderName: '阿豪' });
    expect(rewardEffects.current?.svgaUrl).not.toBe(otherEffect);
    expect(playAll()).toEqual(['心动玫瑰']);
  });

  test('play once for a gift with a review, even if reporting it fails at first', async () => {
    sandbox.control.refuse({ path: '/app/gift/order/effects/shown', times: 1 });
    const buyer = appUser(sandbox, demoPhones.buyer);
    const order = allOrders(sandbox.world).find(
      (one) => one.buyer === buyer.account && one.provider?.phone === demoPhones.provider && one.review,
    )!;
    const gift = { orderId: order.id, giftId: 'crown', fundPassword: '135790', requestId: 'order-1' };
    // Both requests carry the same `requestId` and must result in a single effect.
    await Promise.all([1, 2].map(() => buyer.ask('POST /app/gift/order/send', gift)));
    const headline = '阿豪 送你「璀璨王冠」';
    await vi.waitFor(() => expect(rewardEffects.current).toMatchObject({ headline }));
    expect(rewardEffects.current?.subtitle).toBe(`${order.review!.rating} 星好评 · 感谢你这一单的用心服务`);
    // Pausing and resuming makes the queue look for pending gifts again, which repeats the refused
    // report. The gift is already known by then, so it is reported but not queued twice.
    const comeBack = async () => {
      lifecycle.state = 'paused';
      lifecycle.state = 'resumed';
      expect(await fetchPendingEffects()).toEqual([]);
    };
    await vi.waitFor(comeBack, { interval: 1000 });
    expect(playAll()).toEqual([headline]);
  });
});
