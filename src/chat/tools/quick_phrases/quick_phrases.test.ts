import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { platformNoticeService } from '@/chat_service/notice_service';
import { connectSandbox, holdNextAnswer, loseLineAt, signIn } from '@/core/testing';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../../../sandbox/accounts';
import { isEnded } from '../../../../sandbox/orders/order';
import { allOrders } from '../../../../sandbox/orders/orders';
import type { Sandbox } from '../../../../sandbox/server';
import { editPersonalPhrase } from './phrase_api';
import { quickPhraseStore } from './phrase_store';
import { fillPlaceholders, findRole } from './quick_phrase';
import { QuickPhraseScreen } from './quick_phrase_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

const providerAccount = () => accountsIn(sandbox.world).withPhone(demoPhones.provider);
const chatWith = (phone: string) => `c2c_${accountsIn(sandbox.world).withPhone(phone)!.imUserId}`;

let scope = new ScreenScope();
async function openPanel(phone: string) {
  scope.close();
  scope = new ScreenScope();
  const actions = { onSend: vi.fn(), onFill: vi.fn() };
  const screen = new QuickPhraseScreen(scope, chatWith(phone), actions);
  await screen.load();
  return { screen, ...actions };
}

test.each([
  ['{对方昵称}你好，{对方昵称}', '小明你好，小明', []],
  ['{订单号}和{订单号}，{游戏}', '{订单号}和{订单号}，{游戏}', ['订单号', '游戏']],
  ['{备注}{name}{对方昵称', '{备注}{name}{对方昵称', []],
])('%s is filled in', (written, text, unresolved) => {
  expect(fillPlaceholders(written, { 对方昵称: '小明' })).toEqual({ text, unresolved });
});

test('a tap sends a phrase, or inserts it into the input if a placeholder has no value', async () => {
  await signIn(demoPhones.buyer);
  const { screen, onSend, onFill } = await openPanel(demoPhones.newcomer);
  const [withName, withPicture] = screen.personal;
  screen.send(withName!);
  screen.send(withPicture!);
  const name = accountsIn(sandbox.world).withPhone(demoPhones.newcomer)!.nickname;
  expect(onSend.mock.calls).toEqual([
    [`${name}，我习惯打中路，辅助可以跟我`, []],
    ['这是我最近的战绩', [expect.stringContaining('match-history')]],
  ]);

  screen.send(screen.platform.find(({ content }) => content.includes('{订单号}'))!);
  expect(onFill).toHaveBeenCalledWith('订单 {订单号} 可以开始了');
  expect(toasts.current?.text).toBe('订单号无法自动填写，请修改后发送');
  screen.fill(withPicture!);
  expect(toasts.current?.text).toBe('图片未发送，点整条快捷语可连同图片一起发');
});

test('a phrase about an order waits for its current state, and is then sent once; others are sent at once', async () => {
  const { world } = sandbox;
  const order = allOrders(world).findLast((one) => !isEnded(one) && one.provider === providerAccount())!;
  await signIn(demoPhones.provider);
  const { screen, onSend, onFill } = await openPanel(order.buyer!.phone);
  const phrase = screen.platform.find(({ content }) => content.includes('{订单号}'))!;
  expect(screen.preview(phrase)).toContain(order.orderNo);
  order.status = 'COMPLETED';
  const release = holdNextAnswer('/quick-phrase/panel.*');
  platformNoticeService.bumpNoticeChanges();
  await release.reached;
  const sending = [screen.send(phrase), screen.send(phrase)];
  void screen.send(screen.personal[0]!);
  expect(onSend).toHaveBeenCalledOnce();
  release();
  await Promise.all(sending);
  // Without another order, the phrase is only inserted into the input.
  const calls = [...onSend.mock.calls, ...onFill.mock.calls];
  expect(calls).toHaveLength(2);
  expect(calls.join()).not.toContain(order.orderNo);
  expect(screen.preview(phrase)).not.toContain(order.orderNo);
});

test('a phrase does not name an order that may have ended while the phrases were loading', async () => {
  const order = allOrders(sandbox.world).findLast(
    (one) => !isEnded(one) && one.provider === providerAccount(),
  )!;
  await signIn(demoPhones.provider);
  const { screen, onSend } = await openPanel(order.buyer!.phone);
  const phrase = screen.platform.find(({ content }) => content.includes('{订单号}'))!;
  const holdReload = async () => {
    const release = holdNextAnswer('/quick-phrase/panel.*');
    platformNoticeService.bumpNoticeChanges();
    await release.reached;
    return release;
  };
  const answerOldState = await holdReload();
  order.status = 'COMPLETED';
  platformNoticeService.bumpNoticeChanges();
  answerOldState();
  await vi.waitFor(() => expect(screen.preview(phrase)).not.toContain(order.orderNo));

  order.status = 'IN_SERVICE';
  platformNoticeService.bumpNoticeChanges();
  await vi.waitFor(() => expect(screen.preview(phrase)).toContain(order.orderNo));
  sandbox.control.refuse({ path: '/app/quick-phrase/panel' });
  const refuseReload = await holdReload();
  const sending = screen.send(phrase);
  // The panel closes.
  scope.close();
  refuseReload();
  await sending;
  expect(onSend).not.toHaveBeenCalled();
});

test('role and filter are restored if they still exist', async () => {
  await signIn(demoPhones.provider);
  const first = (await openPanel(demoPhones.newcomer)).screen;
  expect(first.role?.label).toBe('大神');
  first.chooseFilter('c:结单');
  first.chooseRole('BUYER');
  expect(first.filter).toBe('');
  first.chooseFilter('#mine');

  await signIn(demoPhones.provider);
  const { screen } = await openPanel(demoPhones.newcomer);
  expect([screen.role?.label, screen.filter, screen.platform]).toEqual(['老板', '#mine', []]);
  screen.chooseRole('PROVIDER');
  expect(screen.filter).toBe('c:结单');
  expect(quickPhraseStore.restoreFilter({ ...screen.role!, categories: ['接待'] })).toBe('');
});

describe('personal phrases', () => {
  const ownIds = () =>
    findRole(quickPhraseStore.configFor(chatWith(demoPhones.newcomer)), 'PROVIDER')!.personal.map(
      ({ id }) => id,
    );
  const own = () => findRole(quickPhraseStore.configFor(chatWith(demoPhones.newcomer)), 'PROVIDER')!.personal;
  const reload = () => quickPhraseStore.load(chatWith(demoPhones.newcomer));

  beforeEach(async () => {
    await signIn(demoPhones.provider);
    await reload();
  });

  test('a new order survives the late response of an older request', async () => {
    const reversed = own().toReversed();
    const loading = reload();
    const saving = quickPhraseStore.savePersonalOrder('PROVIDER', reversed);
    await loading;
    expect(own()).toEqual(reversed);
    await saving;
    await reload();
    expect(own()).toEqual(reversed);
  });

  test('a refused order is reverted, without losing a new phrase or a later order', async () => {
    const [a, b, c] = own();
    sandbox.control.refuse({ path: '/app/quick-phrase/personal/sort', msg: '稍后再试', times: 1 });
    const refused = quickPhraseStore.savePersonalOrder('PROVIDER', [c!, b!, a!]);
    const adding = quickPhraseStore.createPersonalPhrase('PROVIDER', { content: '新的', imageOssIds: [] });
    await expect(refused).rejects.toThrow('稍后再试');
    await adding;
    expect(ownIds().slice(0, 3)).toEqual([a!.id, b!.id, c!.id]);
    expect(own()[3]?.content).toBe('新的');

    sandbox.control.refuse({ path: '/app/quick-phrase/personal/sort', times: 1 });
    const first = quickPhraseStore.savePersonalOrder('PROVIDER', [c!, b!, a!]).catch(() => {});
    await Promise.all([first, quickPhraseStore.savePersonalOrder('PROVIDER', [b!, a!, c!])]);
    expect(ownIds().slice(0, 3)).toEqual([b!.id, a!.id, c!.id]);
  });

  test('a phrase is not added twice after a lost response', async () => {
    const count = own().length;
    const add = () =>
      quickPhraseStore.createPersonalPhrase('PROVIDER', { content: '马上到', imageOssIds: [] });
    const restoreLine = loseLineAt('/personal');
    await expect(add()).rejects.toThrow();
    restoreLine();
    await add();
    await reload();
    expect(own()).toHaveLength(count + 1);
  });

  test('a phrase that another device has changed can be saved at the second attempt', async () => {
    const [phrase] = own();
    await editPersonalPhrase(phrase!, { content: '别处改的', imageOssIds: [] });
    const change = () =>
      quickPhraseStore.changePersonalPhrase('PROVIDER', phrase!, { content: '这里改的', imageOssIds: [] });
    await expect(change()).rejects.toThrow('请重新打开后再试');
    expect(own()[0]?.content).toBe('别处改的');
    await change();
    expect(own()[0]?.content).toBe('这里改的');
  });

  test('a change and a removal show in all chats', async () => {
    const other = chatWith(demoPhones.buyer);
    await quickPhraseStore.load(other);
    const [first, second] = own();
    await quickPhraseStore.changePersonalPhrase('PROVIDER', first!, { content: '改过了', imageOssIds: [] });
    await quickPhraseStore.removePersonalPhrase('PROVIDER', second!);
    const there = findRole(quickPhraseStore.configFor(other), 'PROVIDER')!.personal;
    expect(there[0]).toMatchObject({ id: first!.id, content: '改过了', images: [] });
    expect(there).not.toContainEqual(expect.objectContaining({ id: second!.id }));
  });
});
