import { expect, test, vi } from 'vitest';
import { deleteMessages } from '@/chat_service/message_operations';
import { unsentMessages } from '@/chat_service/sending/unsent_messages';
import { enterChat, somebodyOnline } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { transcodeVideo } from '@/ui_kit/files/media_preparation';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { MessageSender } from './message_sender';

vi.mock('@/platform/video', () => ({ videoDuration: async () => 7 }));
vi.mock('@/ui_kit/files/media_preparation', () => ({
  transcodeVideo: vi.fn(),
  makeVideoCover: async () => LocalFile.from(new Blob(['cover']), 'cover.jpg'),
}));

test('a video stands in the chat while it is made playable, and what was sent after it arrives after it', async () => {
  const sandbox = await connectSandbox();
  const friend = await somebodyOnline(sandbox);
  const me = await enterChat();
  let finish = (_: LocalFile) => {};
  vi.mocked(transcodeVideo).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));

  const sender = new MessageSender(new ScreenScope(), { type: 'c2c', targetId: friend.userId });
  const file = (content: string, name: string) => LocalFile.from(new Blob([content]), name);
  const sending = sender.sendTogether([
    { kind: 'video', file: file('as it was recorded', 'film.mov') },
    { kind: 'file', file: file('words', 'notes.txt') },
  ]);
  const unsent = () => unsentMessages.in(`c2c_${friend.userId}`).map(({ kind, status }) => [kind, status]);
  await expect.poll(unsent).toEqual([
    ['video', 'sending'],
    ['file', 'sending'],
  ]);
  finish(file('playable', 'film.mp4'));
  await sending;

  const { data } = await friend.sdk.history({ userId: me, from: 'cloudOlder', count: 2 });
  const [newest, film] = data!.messages;
  expect([newest?.elemType, film?.elem]).toEqual([6, expect.objectContaining({ duration: 7, size: 8 })]);

  vi.mocked(transcodeVideo).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const regretted = sender.sendMessage({ kind: 'video', file: file('the wrong one', 'film.mov') });
  await expect.poll(unsent).toEqual([['video', 'sending']]);
  await deleteMessages(unsentMessages.in(`c2c_${friend.userId}`));
  finish(file('playable', 'film.mp4'));
  await regretted;
  const after = await friend.sdk.history({ userId: me, from: 'cloudOlder', count: 1 });
  expect([after.data!.messages[0]?.msgId, unsent(), toasts.current]).toEqual([newest?.msgId, [], undefined]);
  await sandbox.stop();
});
