import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { connectSandbox, holdNextAnswer, loseLineAt, signIn } from '@/core/testing';
import { type OfferParams, OfferScreen } from '@/orders/quotes/offer_sheet/offer_screen';
import { cancelQuote, fetchIssuedQuotes } from '@/orders/quotes/quotes_api';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../../../sandbox/accounts';
import { packageTemplatesIn } from '../../../../sandbox/games/package_templates';
import { sendOffer } from '../../../../sandbox/orders/quotes/changes';
import { allQuotes, isOpen, isTalk } from '../../../../sandbox/orders/quotes/quote';
import type { Sandbox } from '../../../../sandbox/server';
import { QuickReplyScreen } from '../quick_reply/quick_reply_screen';
import { OrderTalk } from './order_talk';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
afterEach(() => replaceAll(pages.mainShell));

async function talkAs(phone: string, buyer: string) {
  await signIn(phone);
  replaceAll(pages.mainShell);
  const buyerImUserId = accountsIn(sandbox.world).named(buyer).imUserId;
  const open = { buyerImUserId, name: buyer, avatar: undefined, closePanels: vi.fn() };
  const talk = new OrderTalk(new ScreenScope(), () => open);
  await talk.load();
  const tap = (label: string) => talk.tools.find((tool) => tool.label === label)!.onTap();
  return { talk, tap };
}

/** The screen model of the sheet that opens next. */
async function openedOffer(scope = new ScreenScope()) {
  await expect.poll(() => stack.top?.page.kind).toBe('sheet');
  const sheet = stack.top!;
  const close = (isSent: boolean) => {
    sheet.close(isSent);
    scope.close();
  };
  const screen = new OfferScreen(scope, sheet.params as OfferParams, close);
  await screen.load();
  return screen;
}

test('an offer written while the previous one is being sent is kept', async () => {
  const { tap } = await talkAs(demoPhones.provider, '阿豪');
  const closed = tap('自定义订单');
  const scope = new ScreenScope();
  const offer = await openedOffer(scope);
  offer.choose(offer.scopes![0]!);
  if (offer.zones.length) offer.chooseZone(offer.zones[0]!.id);
  offer.draft.change({ title: '双排十局', amount: '50' });
  const answerNow = holdNextAnswer('/order-quotes/[a-z-]+');
  const sending = offer.send();
  await answerNow.reached;
  stack.top!.close();
  scope.close();
  await closed;
  void tap('自定义订单');
  const next = await openedOffer();
  next.draft.change({ title: '陪练一小时' });
  answerNow();
  await sending;
  expect([toasts.current?.text, next.texts.title]).toEqual(['自定义订单已发送', '陪练一小时']);
});

test('a provider can offer packages and custom orders, and sees what is missing', async () => {
  const { talk, tap } = await talkAs(demoPhones.provider, '阿豪');
  expect(talk.tools.map(({ label }) => label)).toEqual(['发套餐', '自定义订单']);
  void tap('发套餐');
  const offer = await openedOffer();
  await offer.send();
  expect(toasts.current?.text).toBe('请选择服务范围');
  offer.choose(offer.scopes!.find(({ zones }) => zones.length > 1)!);
  await offer.send();
  expect(toasts.current?.text).toBe('请选择买家所在区服');
  offer.chooseZone(offer.zones[0]!.id);
  await expect.poll(() => offer.groups.length).toBeGreaterThan(0);

  offer.chooseKind('custom');
  offer.draft.change({ title: '双排十局', amount: '999999' });
  await expect.poll(() => offer.range).toBeDefined();
  await offer.send();
  expect(toasts.current?.text).toBe(`金额范围为 ${offer.range}`);

  offer.chooseKind('package');
  offer.choosePackage(offer.groups[0]!.offers[0]!.id);
  const { id, packageName, price } = offer.chosenPackage!;
  packageTemplatesIn(sandbox.world).find((template) => template.id === id)!.price *= 2;
  await offer.send();
  expect([toasts.current?.text, offer.amount]).toEqual(['价格有变，请核对金额', price * 2]);
  await offer.send();
  expect(toasts.current?.text).toBe('套餐已发送');
  expect((await fetchIssuedQuotes())[0]).toMatchObject({ title: packageName, status: 'SENT' });
});

test('an offer is not sent twice after a lost response, and the user is told about it before sending another one', async () => {
  const { tap } = await talkAs(demoPhones.provider, '阿豪');
  const offer = async (amount: string) => {
    const offering = tap('自定义订单');
    const screen = await openedOffer();
    screen.choose(screen.scopes!.find(({ zones }) => zones.length > 1)!);
    screen.chooseZone(screen.zones[0]!.id);
    screen.draft.change({ title: '双排五局', amount });
    await screen.send();
    if (stack.top?.page.kind === 'sheet') stack.top.close(false);
    await offering;
    return toasts.current?.text;
  };
  const offered = async () =>
    (await fetchIssuedQuotes())
      .filter(({ title, status }) => title === '双排五局' && status === 'SENT')
      .map((quote) => quote.amount);
  const lose = async (amount: string) => {
    const restoreLine = loseLineAt('/provider');
    await offer(amount);
    restoreLine();
  };
  await lose('66');
  expect(await offer('66')).toBe('自定义订单已发送');
  expect(await offered()).toEqual([6600]);

  await lose('77');
  expect(await offer('55')).toContain('上次已提交成功');
  expect(await offered()).toEqual([7700, 6600]);
  expect(await offer('55')).toBe('自定义订单已发送');
  expect(await offered()).toEqual([5500, 7700, 6600]);

  await lose('88');
  await cancelQuote((await fetchIssuedQuotes())[0]!.id);
  await offer('88');
  expect(await offered()).toEqual([8800, 5500, 7700, 6600]);

  await lose('99');
  allQuotes(sandbox.world)[0]!.status = 'PAID';
  expect(await offer('99')).toBe('自定义订单已发送');
  expect(await offered()).toEqual([8800, 5500, 7700, 6600]);
});

test('customer service accepts a waiting buyer, sends an offer and ends the consultation, even if the role fails to load at first', async () => {
  sandbox.control.refuse({ path: '/app/staff/order/me', times: 1 });
  const { talk, tap } = await talkAs(demoPhones.orderService, '星辰');
  expect(talk.tools).toEqual([]);
  await expect.poll(() => toasts.current?.text).toBe('已接待，欢迎语已发给对方');
  expect(talk.summary).toBe('');
  void tap('自定义订单');
  const offer = await openedOffer();
  expect(offer.choice.gameId).toBe(talk.consult!.gameId);
  if (offer.zones.length) offer.chooseZone(offer.zones[0]!.id);
  offer.draft.change({ title: '枪法课', amount: '66' });
  await offer.send();
  await expect.poll(() => talk.summary).toBe('本次咨询已发 1 单 · 已付 0 · 待付款 1');

  void tap('结束咨询');
  const asked = (count: number) =>
    expect
      .poll(() => stack.top?.params)
      .toMatchObject({ message: expect.stringContaining(`还没付款的 ${count} 单会一并作废`) });
  await asked(1);
  // Another offer was sent on another device.
  sendOffer(sandbox.world, allQuotes(sandbox.world)[0]!);
  stack.top!.close(true);
  await asked(2);
  stack.top!.close(true);
  await expect.poll(() => talk.consult).toBeUndefined();
});

test('opening the quick reply accepts a waiting buyer too', async () => {
  await signIn(demoPhones.orderService);
  const waiting = allQuotes(sandbox.world).find((quote) => isTalk(quote) && isOpen(quote))!;
  waiting.acceptedAt = undefined;
  const { imUserId } = waiting.buyer;
  const conversation = { id: `c2c_${imUserId}`, type: 'c2c', targetId: imUserId } as ChatConversation;
  void new QuickReplyScreen(new ScreenScope(), conversation).load();
  await expect.poll(() => waiting.acceptedAt).toBeDefined();
});

test('a buyer cannot send offers', async () => {
  const { talk } = await talkAs(demoPhones.buyer, '南枝');
  expect(talk.tools).toEqual([]);
});
