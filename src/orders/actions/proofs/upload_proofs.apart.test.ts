import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickFromAlbum } from '@/platform/picking';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import { ordersIn } from '../../../../sandbox/orders/orders';
import { storedPicture } from '../../../../sandbox/resources';
import { seedId } from '../../../../sandbox/seed_ids';
import type { Sandbox } from '../../../../sandbox/server';
import { fetchServiceOrder } from '../../orders_api';
import { OrderActionRunner } from '../order_action_runner';
import type { ProofSheetParams } from './proof_sheet_screen';

vi.mock('@/platform/picking', async (load) => ({ ...(await load<object>()), pickFromAlbum: vi.fn() }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  globalThis.nativeShell = { call: async () => ({ photos: 'granted' }) };
  await signIn(demoPhones.provider);
});
afterAll(() => {
  globalThis.nativeShell = undefined;
  return sandbox.stop();
});

test('proofs arrive although somebody else proved his part while they were chosen, and the answer got lost', async () => {
  const order = await fetchServiceOrder(seedId('order', 0));
  vi.mocked(pickFromAlbum).mockResolvedValue([{ file: LocalFile.from(new Blob(['x']), '1.png') }]);
  const uploading = new OrderActionRunner(new ScreenScope()).runOrderAction(order, 'PROOF');
  await expect.poll(() => stack.top?.page.kind).toBe('sheet');
  ordersIn(sandbox.world).get(order.id)!.version += 1;
  loseNextAnswer('/proofs');
  const sheet = stack.top!;
  await (sheet.params as ProofSheetParams).send([storedPicture(sandbox.world, 'pictures/rank-card.webp')]);
  sheet.close(undefined);
  await uploading;
  expect(toasts.current?.text).toBe('开黑截图已上传');
});
