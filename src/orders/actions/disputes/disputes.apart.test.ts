import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickDocuments, TapExpired } from '@/platform/picking';
import { openDraft } from '@/ui_kit/inputs/form_draft';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import { allOrders, ordersIn } from '../../../../sandbox/orders/orders';
import { openDispute } from '../../../../sandbox/orders/steps/disputes';
import { seedId } from '../../../../sandbox/seed_ids';
import type { Sandbox } from '../../../../sandbox/server';
import { fetchServiceOrder } from '../../orders_api';
import { OrderActionRunner } from '../order_action_runner';

vi.mock('@/platform/picking', async (load) => ({ ...(await load<object>()), pickDocuments: vi.fn() }));
vi.mock('@/ui_kit/overlays/confirm_dialog', () => ({ showConfirmDialog: vi.fn() }));
vi.mock('@/ui_kit/overlays/option_sheet', () => ({ showOptionSheet: async () => 'files' }));
vi.mock('@/ui_kit/prompts/text_prompt_dialog', () => ({ askText: async () => '一直没有上线' }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('evidence uploaded for a failed dispute can be used again', async () => {
  const run = new OrderActionRunner(new ScreenScope());
  const order = await fetchServiceOrder(seedId('order', 0));
  const pictures = ['一', '二'].map((name) => ({ file: LocalFile.from(new Blob([name]), `${name}.png`) }));
  vi.mocked(pickDocuments).mockResolvedValueOnce(pictures);
  sandbox.control.refuse({ path: `/app/service-orders/${order.id}/disputes`, msg: '稍后再试' });
  await run.runOrderAction(order, 'DISPUTE');
  expect(toasts.current?.text).toBe('稍后再试');

  vi.mocked(showConfirmDialog).mockResolvedValueOnce(true);
  await run.runOrderAction(order, 'DISPUTE');
  expect(pickDocuments).toHaveBeenCalledTimes(1);
  expect(ordersIn(sandbox.world).get(order.id)?.dispute?.evidenceUrls).toHaveLength(2);
});

test('a dispute whose page is covered during the upload is sent, unless evidence is missing', async () => {
  const order = await fetchServiceOrder(seedId('order', 7));
  const openAndCover = async () => {
    const page = { replace: () => {}, isOnTop: true };
    vi.mocked(pickDocuments).mockImplementationOnce(async () => {
      page.isOnTop = false;
      return [{ file: LocalFile.from(new Blob(['一']), '一.png') }];
    });
    await new OrderActionRunner(new ScreenScope(page)).runOrderAction(order, 'DISPUTE');
    return [(await fetchServiceOrder(order.id)).status, toasts.current?.text];
  };
  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  expect(await openAndCover()).toEqual(['SUBMITTED', '申请还没有提交，请回到订单重新提交']);
  expect(await openAndCover()).toEqual(['DISPUTE', '纠纷已提交，客服会尽快处理']);
});

test('an after-sales request is not sent without its evidence when the picker asks for another tap', async () => {
  const order = await fetchServiceOrder(seedId('order', 8));
  vi.mocked(pickDocuments)
    .mockRejectedValueOnce(new TapExpired())
    .mockResolvedValueOnce([{ file: LocalFile.from(new Blob(['一']), '一.png') }]);
  await new OrderActionRunner(new ScreenScope()).runOrderAction(order, 'DISPUTE');
  expect(ordersIn(sandbox.world).get(order.id)?.dispute?.evidenceUrls).toHaveLength(1);
});

test("a dispute of the other side is not taken for the user's own, whose text is kept", async () => {
  const { world } = sandbox;
  const order = allOrders(world).find(
    ({ buyer, status }) => buyer?.phone === demoPhones.buyer && status === 'IN_SERVICE',
  )!;
  const run = new OrderActionRunner(new ScreenScope());
  const draft = openDraft(`dispute_${order.id}`, { reason: '', evidence: [] as readonly string[] });
  draft.change({ reason: '一直没有上线' });
  vi.mocked(pickDocuments).mockImplementationOnce(async () => {
    openDispute(world, order.provider!, order, '老板不上线', []);
    return [];
  });
  loseNextAnswer('/disputes');
  await run.runOrderAction(await fetchServiceOrder(order.id), 'DISPUTE');
  expect([toasts.current?.text, draft.values.reason]).toEqual(['当前订单不能申请介入', '一直没有上线']);
});
