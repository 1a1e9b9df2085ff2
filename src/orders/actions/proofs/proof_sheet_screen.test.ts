import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { readServiceOrder } from '../../service_order';
import { ProofSheetScreen } from './proof_sheet_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.provider);
});
afterAll(() => sandbox.stop());

test('if one of three proofs fails, the others are not uploaded again, and all are submitted together', async () => {
  const proofs = [{ kind: 'LOGIN' }, { kind: 'START', mine: false }, { kind: 'END' }];
  const picked = [1, 2, 3].map((name) => ({ file: LocalFile.from(new Blob(['x']), `${name}.png`) }));
  const send = vi.fn(async (_: string[]) => {}).mockRejectedValueOnce(new Error('断网了'));
  const close = vi.fn();
  const params = { order: readServiceOrder({ id: '7', proofs }), kind: 'START', send };
  sandbox.control.refuse({ path: '/app/resource/oss/upload', times: 2 });
  const screen = new ProofSheetScreen(new ScreenScope(), { ...params, picked }, close);
  expect([screen.submitted.length, screen.count]).toEqual([1, 4]);
  await expect.poll(() => screen.pictures.isUploading).toBe(false);
  const [first] = screen.pictures.stored;
  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  await screen.submit();
  expect(toasts.current?.text).toBe('有 1 张图片上传失败，请重试或移除后再提交');

  await screen.submit();
  expect([toasts.current?.text, close.mock.calls.length]).toEqual(['断网了', 0]);
  const again = new ProofSheetScreen(new ScreenScope(), { ...params, picked: [] }, close);
  expect(again.pictures.stored).toEqual(screen.pictures.stored);
  await screen.submit();
  expect(send.mock.lastCall![0]).toHaveLength(3);
  expect(send.mock.lastCall![0]).toContain(first!.ossId);
  expect(close).toHaveBeenCalledOnce();
});
