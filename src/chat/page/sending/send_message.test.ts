import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { outbox } from '@/chat_service/sending/outbox';
import { unsentMessages } from '@/chat_service/sending/unsent_messages';
import { enterChat, somebodyOnline } from '@/chat_service/testing';
import { connectSandbox, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { detectMediaType } from '@/ui_kit/files/media_type';
import { toasts } from '@/ui_kit/overlays/toasts';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { filesInPreparation, type Outgoing, sendFiles, sendMessage } from './send_message';

let sandbox: Sandbox;
let me: string;
let friend: Awaited<ReturnType<typeof somebodyOnline>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
  friend = await somebodyOnline(sandbox);
  me = await enterChat();
});
afterEach(() => toasts.hide());
afterAll(() => sandbox.stop());

const send = async (content: Outgoing) => {
  const message = await sendMessage({ type: 'c2c', targetId: friend.userId }, content);
  return message && outbox.outcomeOf(message);
};
const fileOf = (bytes: string, name: string) =>
  LocalFile.from(new Blob([Uint8Array.from(bytes, (c) => c.charCodeAt(0))]), name);

async function friendsNewest() {
  const { data } = await friend.sdk.history({ userId: me, from: 'cloudOlder', count: 1 });
  return data!.messages[0]!;
}

test.each([
  ['\xff\xd8\xff\xe0', 'jpg'],
  ['RIFF\0\0\0\0WEBPVP8 ', 'webp'],
  ['RIFF\0\0\0\0WAVEfmt ', undefined],
  ['\0\0\0\x18ftypqt  ', 'mov'],
  ['\0\0\0\x18ftypMSF1', 'heic'],
  ['\0\0\0\x18ftypisom', 'mp4'],
  ['\x1a\x45\xdf\xa3....webm', 'webm'],
  ['<html>', undefined],
])('a file that starts with %j has the type %s', async (bytes, type) => {
  expect(await detectMediaType(fileOf(bytes, 'any.png'))).toBe(type);
});

test('a file is sent with the extension of its real type, and an unusable one is refused with a reason', async () => {
  expect(await send({ kind: 'file', file: fileOf('words', 'notes.txt') })).toBe('sent');
  expect(await friendsNewest()).toMatchObject({ elem: { name: 'notes.txt' } });

  const decode = vi.fn(async () => {});
  class BrowserImage {
    decode = decode;
  }
  vi.stubGlobal('Image', BrowserImage);
  expect(await send({ kind: 'image', file: fileOf('\xff\xd8\xff\xe0', 'shot.png') })).toBe('sent');
  const { elem } = await friendsNewest();
  expect(elem).toMatchObject({ images: [{ url: expect.stringMatching(/\.jpg$/) }, {}, {}] });

  expect(await send({ kind: 'file', file: fileOf('', 'empty.txt') })).toBeUndefined();
  expect(toasts.current?.text).toBe('文件为空，无法发送');
  decode.mockRejectedValue(new Error('Unknown format'));
  expect(await send({ kind: 'image', file: fileOf('\0\0\0\x18ftypheic', 'a.heic') })).toBeUndefined();
  expect(toasts.current?.text).toBe('图片无法显示，请换一张再发');
  expect((await friendsNewest()).elem).toEqual(elem);
});

test('files still being prepared are not sent after a change of account', async () => {
  const before = await friendsNewest();
  const file = fileOf('words', 'late.txt');
  let finish = () => {};
  vi.spyOn(file, 'requireReadable').mockReturnValue(new Promise((resolve) => (finish = resolve)));
  const target = { type: 'c2c', targetId: friend.userId } as const;
  const files = [file, fileOf('words', 'later.txt')].map(
    (picked) => ({ kind: 'file', file: picked }) as const,
  );
  const sending = sendFiles(target, files);
  expect([...filesInPreparation.values()]).toEqual([2]);
  await signIn(demoPhones.hr);
  finish();
  await sending;
  expect([...filesInPreparation.values()]).toEqual([0]);
  expect(unsentMessages.in(`c2c_${friend.userId}`)).toEqual([]);
  expect(await friendsNewest()).toEqual(before);
});
