import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { platformNoticeService } from '@/chat_service/notice_service';
import { connectSandbox, holdNextAnswer, loseNextAnswer, signIn } from '@/core/testing';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import type { ReasonDraft } from '@/ui_kit/prompts/text_prompt_dialog';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { orderServiceIn, ordersIn } from '../../../sandbox/orders/orders';
import { takeStep } from '../../../sandbox/orders/steps/step';
import { cancel, publish } from '../../../sandbox/orders/steps/taking';
import { seedId } from '../../../sandbox/seed_ids';
import type { Sandbox } from '../../../sandbox/server';
import { StaffOrderScreen } from './order_detail/staff_order_screen';
import { QueueScreen } from './queue/queue_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.orderService);
});
afterAll(() => sandbox.stop());
beforeEach(() => replaceAll(pages.mainShell));

const scopes: ScreenScope[] = [];
afterEach(() => {
  for (const scope of scopes.splice(0)) scope.close();
});

const newScope = () => {
  const scope = new ScreenScope();
  scopes.push(scope);
  return scope;
};

async function open(index: number) {
  const screen = new StaffOrderScreen(newScope(), seedId('order', index), undefined);
  await screen.load();
  return screen;
}

async function answer(result: unknown) {
  await expect.poll(() => stack.top?.page.kind).toBe('dialog');
  stack.top!.close(result);
}

const inWorld = (index: number) => ordersIn(sandbox.world).get(seedId('order', index))!;

test('an action on an order that a colleague has just changed shows an error and the new status', async () => {
  const screen = await open(3);
  publish(sandbox.world, inWorld(3), orderServiceIn(sandbox.world));
  const publishing = screen.act('publish');
  void screen.act('freeze');
  await answer(true);
  await publishing;
  expect(toasts.current?.text).toBe('订单状态已变化，请刷新后重试');
  await expect.poll(() => screen.order?.status).toBe('HALL_OPEN');
  expect(inWorld(3).frozen).toBeUndefined();
});

test('an action succeeds despite a lost response', async () => {
  const screen = await open(22);
  loseNextAnswer('/publish');
  const publishing = screen.act('publish');
  await answer(true);
  await publishing;
  expect([toasts.current?.text, screen.order?.status]).toEqual(['已发布到接单大厅', 'HALL_OPEN']);
});

test('a reason is restored after a failed request, and the list updates with the order', async () => {
  const queue = new QueueScreen(newScope());
  await queue.load();
  const screen = await open(19);
  const path = `/app/staff/order/orders/${seedId('order', 19)}/freeze`;
  sandbox.control.refuse({ path, msg: '系统繁忙' });
  const refused = screen.act('freeze');
  await expect.poll(() => stack.top?.page.kind).toBe('dialog');
  (stack.top!.params as { draft: ReasonDraft }).draft.change({ reason: '买家说账号异常' });
  await answer('买家说账号异常');
  await refused;
  const freezing = screen.act('freeze');
  await expect
    .poll(() => stack.top?.params)
    .toMatchObject({ draft: { values: { reason: '买家说账号异常' } } });
  await answer('买家说账号异常');
  await freezing;
  expect(screen.order).toMatchObject({ frozen: true, frozenReason: '买家说账号异常' });
  expect(queue.list.rows.find(({ id }) => id === screen.order?.id)?.frozen).toBe(true);

  const order = inWorld(19);
  order.frozen = undefined;
  platformNoticeService.noticeRevision++;
  await expect.poll(() => screen.order?.frozen).toBe(false);
});

test('a new filter clears the list, and the figures stay correct', async () => {
  const queue = new QueueScreen(newScope());
  await queue.load();
  const all = queue.list.total;
  queue.chooseStatus('DISPUTE');
  expect(queue.list.rows).toEqual([]);
  await expect.poll(() => queue.list.rows.map(({ status }) => status)).toEqual(['DISPUTE', 'DISPUTE']);
  expect([queue.summary?.disputes, all > 2]).toEqual([2, true]);
});

test("after a lost response, the buyer's cancellation is not taken for a withdrawn entry", async () => {
  const screen = await open(19);
  loseNextAnswer('/cancel');
  const withdrawing = screen.act('withdraw');
  await expect.poll(() => stack.top?.page.kind).toBe('dialog');
  cancel(sandbox.world, inWorld(19), { title: '老板取消了订单' });
  await answer('录错了');
  await withdrawing;
  expect(toasts.current?.text).toBe('订单已取消');
});

test.each([
  ['before', 6],
  ['after', 20],
])(
  "a provider's step that arrives %s the staff member's own change stays visible",
  async (arrival, index) => {
    const screen = await open(index);
    const ownAnswer = holdNextAnswer(seedId('order', index));
    const freezing = screen.act('freeze');
    await answer('买家说账号异常');
    await ownAnswer.reached;
    takeStep(sandbox.world, inWorld(index), { to: 'SUBMITTED', title: '大神申请结单' });
    const news = holdNextAnswer(seedId('order', index));
    platformNoticeService.noticeRevision++;
    await news.reached;
    if (arrival === 'before') {
      news();
      await expect.poll(() => screen.order?.status).toBe('SUBMITTED');
    }
    ownAnswer();
    await freezing;
    news();
    await expect.poll(() => screen.order?.status).toBe('SUBMITTED');
  },
);
