import { afterAll, beforeAll, expect, test } from 'vitest';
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

test('of three proofs one fails: the others are not sent again, and all go out in their order', async () => {
  const proofs = [{ kind: 'LOGIN' }, { kind: 'START', mine: false }, { kind: 'END' }];
  const picked = [1, 2, 3].map((name) => ({ file: LocalFile.from(new Blob(['x']), `${name}.png`) }));
  const closed: string[][] = [];
  sandbox.control.refuse({ path: '/app/resource/oss/upload', times: 2 });
  const screen = new ProofSheetScreen(
    new ScreenScope(),
    { order: readServiceOrder({ id: '7', proofs }), kind: 'START', picked },
    (ossIds) => closed.push(ossIds),
  );
  expect([screen.submitted.length, screen.count]).toEqual([1, 4]);

  await expect.poll(() => screen.pictures.isUploading).toBe(false);
  const before = screen.pictures.stored;
  expect(before).toHaveLength(1);
  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  await screen.submit();
  expect(toasts.current?.text).toBe('有 1 张图片上传失败，请重试或移除后再提交');
  const stored = screen.pictures.entries.map((entry) => entry.stored?.ossId);
  expect([stored.filter(Boolean).length, closed.length]).toEqual([2, 0]);

  await screen.submit();
  const isNew = expect.stringMatching(/^\d+$/);
  expect(closed).toEqual([stored.map((ossId) => ossId ?? isNew)]);
  expect(closed[0]).toContain(before[0]!.ossId);
});
