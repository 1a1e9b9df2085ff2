import { openAsBlob } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import type { Sandbox } from '../../../sandbox/server';
import { uploadFile } from './upload';
import { UploadEntry } from './upload_entry';

const LIMIT = 5 * 1024 * 1024;
const TOO_LARGE = '单张图片不能超过 5MB';
const rules = { maxBytes: LIMIT, tooLarge: TOO_LARGE };

const pictureOf = (bytes: number) =>
  LocalFile.from(new Blob([new Uint8Array(bytes)], { type: 'image/png' }), '截图.png');

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());
afterEach(() => vi.restoreAllMocks());

/** Counts the uploads from now on. Other requests may be running too. */
function countUploads() {
  const request = vi.spyOn(globalThis, 'fetch');
  return () => request.mock.calls.filter(([url]) => String(url).endsWith('/upload')).length;
}

test('stores a file of exactly the maximum size', async () => {
  const stored = await uploadFile(pictureOf(LIMIT), LIMIT, TOO_LARGE);
  expect(stored).toMatchObject({ fileName: '截图.png', ossId: expect.stringMatching(/^\d{16,}$/) });
  const fetched = await fetch(stored.url);
  expect(fetched.headers.get('content-type')).toBe('image/png');
  expect((await fetched.blob()).size).toBe(LIMIT);
});

test('rejects files that are too large or deleted, without a request', async () => {
  const uploads = countUploads();
  await expect(uploadFile(pictureOf(LIMIT + 1), LIMIT, TOO_LARGE)).rejects.toThrow(
    `${TOO_LARGE}，当前 5.0MB`,
  );

  const folder = await mkdtemp(join(tmpdir(), 'upload-'));
  await writeFile(join(folder, 'photo.jpg'), 'photo');
  const deleted = LocalFile.from(await openAsBlob(join(folder, 'photo.jpg')), 'photo.jpg');
  await rm(folder, { recursive: true });
  await expect(uploadFile(deleted, 0, '')).rejects.toThrow('文件不存在，请重新选择');
  expect(uploads()).toBe(0);
});

test.each([
  [['https://x/1.png'], '上传接口 data 格式异常'],
  [{ url: 'https://x/1.png', ossId: '  ' }, '上传接口返回缺少 url/ossId'],
  [{ ossId: 42 }, '上传接口返回缺少 url/ossId'],
])('an answer of %j fails', async (data, message) => {
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ code: 200, data }));
  await expect(uploadFile(pictureOf(1), 0, '')).rejects.toThrow(message);
});

test("a form's picture is uploaded again after a failure, and never twice", async () => {
  const entry = new UploadEntry(pictureOf(9));
  const uploads = countUploads();
  const checkId = () => {
    throw new Error('上传资源编号无效');
  };
  const first = entry.upload({ ...rules, checkId });
  expect(await entry.upload(rules)).toBe(false); // still in flight
  expect(await first).toBe(false);
  expect(entry).toMatchObject({ uploading: false, error: '上传资源编号无效', stored: undefined });

  expect(await entry.upload(rules)).toBe(true);
  expect(entry).toMatchObject({ uploading: false, error: undefined });
  expect(await entry.upload(rules)).toBe(true);
  expect(uploads()).toBe(2);
});
