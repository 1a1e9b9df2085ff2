import { afterAll, beforeAll, expect, test } from 'vitest';
import { callApi } from '@/core/network';
import { notifySessionCleared } from '@/core/session/session_events';
import { connectSandbox, holdNextAnswer, loseLineAt, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../sandbox/server';
import { FeedbackScreen } from './feedback_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('feedback with a failed picture keeps its draft and is sent at the second attempt', async () => {
  const screen = new FeedbackScreen(new ScreenScope(), '');
  await screen.submit();
  expect(toasts.current?.text).toBe('请填写反馈内容');

  screen.draft.change({ content: ' 闪退 ', contact: 'me@example.com' });
  sandbox.control.refuse({ path: '/app/resource/oss/upload', times: 2 });
  await screen.pictures.take([{ file: LocalFile.from(new Blob(['x']), 'a.png') }]);
  await screen.submit();
  expect(toasts.current?.text).toBe('有图片上传失败，点击图片重试');
  expect([screen.draft.values.content, screen.pictures.entries.length]).toEqual([' 闪退 ', 1]);

  const restoreLine = loseLineAt('/feedback');
  await screen.submit();
  restoreLine();
  expect(toasts.current?.tone).toBe('warning');
  await screen.submit();
  expect(toasts.current?.text).toBe('反馈已提交，我们会认真查看');
  expect([screen.draft.values.content, screen.pictures.entries.length]).toEqual(['', 0]);
  expect(screen.history).toMatchObject([{ content: '闪退', status: 'submitted', reply: '' }]);

  // After leaving the page, the user gets a toast about the refusal, or an empty form the next time.
  screen.draft.change({ content: '卡顿' });
  const left = new FeedbackScreen(new ScreenScope(), '');
  sandbox.control.refuse({ path: '/app/setting/feedback', msg: '忙' });
  const refused = left.submit();
  left.scope.close();
  await refused;
  expect(toasts.current?.text).toBe('忙');
  const sending = screen.submit();
  screen.scope.close();
  await sending;
  const next = new FeedbackScreen(new ScreenScope(), '');
  expect([next.draft.isRestored, next.draft.values.content]).toEqual([false, '']);
});

test('after a lost answer, the list shows what has arrived, and feedback from another device does not count', async () => {
  const screen = new FeedbackScreen(new ScreenScope(), '');
  const written = () => screen.history?.map(({ content }) => content);
  screen.draft.change({ content: '聊天打不开' });
  const restoreLine = loseLineAt('/feedback');
  await screen.submit();
  restoreLine();
  screen.draft.change({ content: '聊天打不开，点了没反应' });
  await screen.submit();
  expect([toasts.current?.text, written()?.[0]]).toEqual([
    '上次已提交成功，请先核对，避免重复提交',
    '聊天打不开',
  ]);

  const { fetch } = globalThis;
  globalThis.fetch = async (...call) => {
    if (!String(call[0]).endsWith('/feedback')) return fetch(...call);
    globalThis.fetch = fetch;
    throw new TypeError('Failed to fetch');
  };
  await screen.submit();
  // By now the lost request can no longer arrive.
  sandbox.control.moveClock({ ms: 60_000 });
  const body = { content: '另一台手机：网络很差' };
  await callApi('POST', '/app/setting/feedback', '提交反馈', { ifLost: 'fail', body });
  await screen.submit();
  expect(written()?.slice(0, 2)).toEqual(['聊天打不开，点了没反应', '另一台手机：网络很差']);
});

test('words that are added while a failed picture is tried once more are sent too', async () => {
  const screen = new FeedbackScreen(new ScreenScope(), '');
  screen.draft.change({ content: '卡顿' });
  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  await screen.pictures.take([{ file: LocalFile.from(new Blob(['x']), 'a.png') }]);
  const answerNow = holdNextAnswer('/oss/upload');
  const submitting = screen.submit();
  await answerNow.reached;
  screen.draft.change({ content: '卡顿，只在团战时' });
  answerNow();
  await submitting;
  expect(screen.history?.[0]?.content).toBe('卡顿，只在团战时');
});

test('a picture is restored after the page or the app was closed during its upload', async () => {
  const open = () => new FeedbackScreen(new ScreenScope(), '');
  const picture = (name: string) => [{ file: LocalFile.from(new Blob([name]), name) }];
  const first = open();
  const answerNow = holdNextAnswer('/oss/upload');
  const uploading = first.pictures.take(picture('a.png'));
  await answerNow.reached;
  first.scope.close();
  const next = open();
  expect(next.pictures.entries).toMatchObject([{ uploading: true }]);
  answerNow();
  await uploading;
  expect(next.pictures.stored).toHaveLength(1);

  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  await next.pictures.take(picture('b.png'));
  await notifySessionCleared();
  const restarted = open();
  await expect.poll(() => restarted.pictures.stored.length).toBe(2);
});
