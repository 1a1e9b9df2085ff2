import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { gameCatalogue } from '@/games/game_catalogue';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import { packageTemplatesIn } from '../../../../sandbox/games/package_templates';
import { allOrders } from '../../../../sandbox/orders/orders';
import type { Sandbox } from '../../../../sandbox/server';
import { withdrawManualEntry } from '../order_desk_api';
import { ManualEntryForm } from './manual_entry_form';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.orderService);
  await gameCatalogue.getCatalogueGames();
});
afterAll(() => sandbox.stop());

async function openForm(scope = new ScreenScope()) {
  const form = new ManualEntryForm(scope);
  await form.load();
  return form;
}

const gameNamed = (name: string) => gameCatalogue.games!.find((game) => game.name === name)!;
const settled = (form: ManualEntryForm) => expect.poll(() => form.isLoadingPackages).toBe(false);

async function chosen() {
  const form = await openForm();
  const game = gameNamed('星陨纪元');
  form.chooseGame(game.id);
  await settled(form);
  form.chooseZone(game.zones[0]!.id);
  form.setCustom(false);
  form.setUnregistered(true);
  form.chooseTemplate(form.group!.offers[0]!.id);
  return form;
}

async function refusalOf(form: ManualEntryForm) {
  await form.goNext();
  return toasts.current?.text;
}

test('each step names what is missing', async () => {
  const form = await openForm();
  expect(await refusalOf(form)).toBe('请先选择游戏');
  form.chooseGame(gameNamed('星陨纪元').id);
  await settled(form);
  expect(await refusalOf(form)).toBe('请选择买家所在区服');
  form.chooseZone(form.zones[0]!.id);
  expect(await refusalOf(form)).toBe('请选择服务套餐');
  form.setCustom(true);
  form.type({ customTitle: '周末开黑' });
  for (const customAmount of ['', '0', '-5', 'abc']) {
    form.type({ customAmount });
    expect(await refusalOf(form)).toBe('请填写订单金额');
  }
  form.type({ customAmount: '99999' });
  expect(await refusalOf(form)).toBe('订单金额需在 ¥1.00 ~ ¥5000.00 之间');
  form.type({ customAmount: '5000' });
  form.goNext();
  expect([form.step, await refusalOf(form)]).toEqual([1, '请填写第三方订单号']);
  form.type({ externalOrderNo: 'WX1' });
  expect(await refusalOf(form)).toContain('订单号格式不正确');
  form.type({ externalOrderNo: 'WX 2026 9001' });
  expect([form.externalOrderNo, await refusalOf(form)]).toEqual(['WX20269001', '请填写买家标识']);
  form.setUnregistered(false);
  expect(await refusalOf(form)).toBe('请先查询并确认买家账号');
});

test('an order is entered once, and its draft survives until then', async () => {
  const first = await chosen();
  first.goNext();
  first.type({ externalOrderNo: 'WX20260001', externalBuyerRef: '晚风', buyerNote: '开麦' });
  expect(await refusalOf(first)).toBe('这个订单号已经录入过');
  expect(first.step).toBe(1);

  const scope = new ScreenScope();
  const form = await openForm(scope);
  expect([form.draft.texts.buyerNote, form.template?.id]).toEqual(['开麦', first.template?.id]);
  form.goNext();
  form.type({ externalOrderNo: 'WX777' });
  const check = form.goNext();
  form.goBack();
  await check;
  expect(form.step).toBe(0);
  form.goNext();
  await form.goNext();
  expect(form.step).toBe(2);
  const before = allOrders(sandbox.world).length;
  sandbox.control.refuse({ path: '/app/staff/order/orders', msg: '系统繁忙' });
  expect(await refusalOf(form)).toBe('系统繁忙');
  expect([form.step, form.draft.texts.externalOrderNo]).toEqual([2, 'WX777']);
  await Promise.all([form.goNext(), form.goNext()]);
  const entered = allOrders(sandbox.world).slice(before);
  expect(entered.map(({ outside, buyerNote, status }) => [outside?.orderNo, buyerNote, status])).toEqual([
    ['WX777', '开麦', 'HALL_OPEN'],
  ]);
  expect([form.step, form.draft.texts.externalOrderNo, form.game?.name]).toEqual([0, '', '星陨纪元']);

  // The error is shown even if the user has left the page.
  form.goNext();
  form.type({ externalOrderNo: 'WX778', externalBuyerRef: '晚风' });
  await form.goNext();
  sandbox.control.refuse({ path: '/app/staff/order/orders', msg: '忙' });
  const entering = form.goNext();
  scope.close();
  await entering;
  expect(toasts.current?.text).toBe('忙');
});

test('a new order typed while the previous one is being entered is kept', async () => {
  const form = await chosen();
  form.goNext();
  form.type({ externalOrderNo: 'WX779', externalBuyerRef: '晚风' });
  await form.goNext();
  const answerNow = holdNextAnswer('/staff/order/orders');
  const entering = form.goNext();
  await answerNow.reached;
  const next = await openForm();
  next.type({ externalOrderNo: 'WX780' });
  answerNow();
  await entering;
  expect(next.draft.texts.externalOrderNo).toBe('WX780');
});

test('a withdrawn entry can be entered again, even after a lost response', async () => {
  const enter = async () => {
    const form = await chosen();
    form.goNext();
    form.type({ externalOrderNo: 'WX888', externalBuyerRef: '晚风' });
    await form.goNext();
    await form.goNext();
  };
  const realFetch = globalThis.fetch;
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const response = await realFetch(url, init);
    if (url.endsWith('/app/staff/order/orders')) throw new TypeError('The connection broke');
    return response;
  });
  await enter();
  vi.unstubAllGlobals();
  const entered = () => allOrders(sandbox.world).filter(({ outside }) => outside?.orderNo === 'WX888');
  const [first, ...others] = entered();
  expect([first?.status, others]).toEqual(['HALL_OPEN', []]);
  await withdrawManualEntry(first!.id, '录错了');
  await enter();
  expect(entered().map(({ status }) => status)).toEqual(['CANCELLED', 'HALL_OPEN']);
});

test('if the price of a package has changed, the new price is shown before the order is entered', async () => {
  const form = await chosen();
  form.goNext();
  form.type({ externalOrderNo: 'WX999', externalBuyerRef: '晚风' });
  await form.goNext();
  const before = form.amount!;
  packageTemplatesIn(sandbox.world).find(({ id }) => id === form.template!.id)!.price *= 2;
  const entered = () => allOrders(sandbox.world).find(({ outside }) => outside?.orderNo === 'WX999');
  expect(await refusalOf(form)).toBe('价格有变，请核对金额');
  expect([form.amount, entered()]).toEqual([before * 2, undefined]);
  await form.goNext();
  expect(entered()?.offer.cents).toBe(before * 2);
});

test('a found buyer is cleared when the account changes or a new lookup fails', async () => {
  const form = await chosen();
  form.setUnregistered(false);
  form.type({ buyerAccount: demoPhones.buyer });
  await form.lookUpBuyer();
  expect(form.buyer?.nickname).toBe('阿豪');
  form.type({ buyerAccount: `${demoPhones.buyer} ` });
  expect(form.buyer).toBeDefined();
  sandbox.control.refuse({ path: '/app/staff/order/buyer-lookup', msg: '账号已注销' });
  await form.lookUpBuyer();
  expect([form.buyer, toasts.current?.text]).toEqual([undefined, '账号已注销']);
  await form.lookUpBuyer();
  form.type({ buyerAccount: demoPhones.buyer.slice(1) });
  expect(form.buyer).toBeUndefined();
});

test('packages are shown only for the selected game and service', async () => {
  const form = await chosen();
  expect(form.hasPackages).toBe(true);
  sandbox.control.refuse({ path: '/app/staff/order/options', msg: '断网了' });
  form.chooseServiceType('COACHING');
  expect([form.hasPackages, form.zone]).toEqual([false, undefined]);
  await settled(form);
  expect([form.optionsFailure, form.hasPackages]).toEqual(['断网了', false]);
  await form.loadOptions();
  expect(form.group?.offers.length).toBeGreaterThan(0);
});
