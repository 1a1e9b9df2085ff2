import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { deleteMessages } from '@/chat_service/message_operations';
import { inOrder } from '@/chat_service/messages/message_order';
import { createChatMessage } from '@/chat_service/sending/message_sending';
import { unsentMessages } from '@/chat_service/sending/unsent_messages';
import { enterChat, somebodyOnline } from '@/chat_service/testing';
import { connectSandbox, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { detectMediaType } from '@/ui_kit/files/media_type';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { MessageSender } from './message_sender';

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

const open = () => new MessageSender(new ScreenScope(), { type: 'c2c', targetId: friend.userId });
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
])('a file that begins with %j is %s', async (bytes, type) => {
  expect(await detectMediaType(fileOf(bytes, 'any.png'))).toBe(type);
});

test('a file travels under the name that its content asks for, and an unusable one is refused with its reason', async () => {
  const sender = open();
  expect(await sender.sendMessage({ kind: 'file', file: fileOf('words', 'notes.txt') })).toBe('sent');
  expect(await friendsNewest()).toMatchObject({ elem: { name: 'notes.txt' } });

  expect(await sender.sendMessage({ kind: 'image', file: fileOf('\xff\xd8\xff\xe0', 'shot.png') })).toBe(
    'sent',
  );
  const { elem } = await friendsNewest();
  expect(elem).toMatchObject({ images: [{ url: expect.stringMatching(/\.jpg$/) }, {}, {}] });

  expect(await sender.sendMessage({ kind: 'file', file: fileOf('', 'empty.txt') })).toBe('refused');
  expect(toasts.current?.text).toBe('文件为空，无法发送');
  expect((await friendsNewest()).elem).toEqual(elem);
});

test('a refused message is told as such, and goes out when it is sent again', async () => {
  const sender = open();
  sandbox.control.refuse({ path: '/chat/send', code: 80001, times: 1 });
  expect(await sender.sendMessage({ kind: 'text', text: '加一局' })).toBe('refused');
  expect(toasts.current?.text).toBeTruthy();
  const [message] = unsentMessages.in(`c2c_${friend.userId}`);
  expect(await sender.resendMessage(message!)).toBe('sent');
  expect(await friendsNewest()).toMatchObject({ elem: { text: '加一局' } });
});

test('what is sent within one second stands in its order while it is on its way', async () => {
  const target = { type: 'c2c', targetId: friend.userId } as const;
  const texts = ['一', '二', '三', '四', '五', '六'];
  const made = [];
  for (const text of texts) made.push(await createChatMessage(target, { kind: 'text', text }));
  expect(inOrder(made).map(({ text }) => text)).toEqual(texts);
  await deleteMessages(made);
});

test('what is still being made ready for one user is not sent by the next', async () => {
  const sender = open();
  const before = await friendsNewest();
  const file = fileOf('words', 'late.txt');
  let finish = () => {};
  vi.spyOn(file, 'requireReadable').mockReturnValue(new Promise((resolve) => (finish = resolve)));
  const sending = sender.sendMessage({ kind: 'file', file });
  await signIn(demoPhones.hr);
  finish();
  expect(await sending).toBe('refused');
  expect(await friendsNewest()).toEqual(before);
});
