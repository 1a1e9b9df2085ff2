import { afterEach, expect, test, vi } from 'vitest';
import { pageLoad } from '@/core/session/active_account';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import { fileStore } from '@/platform/file_store';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { SettingsHomeScreen } from './settings_home_screen';

afterEach(() => {
  for (const layer of [...stack.layers]) stack.remove(layer);
});

/** Answers the dialog that the action opens. */
async function agreeTo(action: Promise<void>) {
  await vi.waitUntil(() => stack.top);
  stack.top?.close(true);
  await action;
}

test('logging out works at once, even if the backend is down', async () => {
  const sandbox = await connectSandbox();
  await signIn();
  await sandbox.stop();
  const startAnew = vi.spyOn(pageLoad, 'startAnew');
  await agreeTo(new SettingsHomeScreen(new ScreenScope()).logout());
  expect(session.hasCompleteSession()).toBe(false);
  expect(startAnew.mock.calls).toEqual([['已退出登录']]);
});

test('clearing the cache removes only expired files and updates the size', async () => {
  await fileStore.write('global/community_post/old', new Blob(['12345']), 'old.png');
  await fileStore.write('global/avatar/face', new Blob(['123']), 'face.png');
  const screen = new SettingsHomeScreen(new ScreenScope());
  await screen.load();
  await screen.cleanCache();
  expect([toasts.current?.text, stack.top]).toEqual(['暂无过期缓存', undefined]);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 86_400_000 });
  await screen.load();
  await agreeTo(screen.cleanCache());
  vi.useRealTimers();
  expect(toasts.current?.text).toBe('过期缓存已清理');
  expect(screen.cache).toEqual({ totalBytes: 3, cleanableBytes: 0, fileCount: 1, cleanableFileCount: 0 });
});
