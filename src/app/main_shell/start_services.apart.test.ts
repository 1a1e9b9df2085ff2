import { beforeEach, expect, test, vi } from 'vitest';
import { notifySessionCleared } from '@/core/session/session_events';
import { ScreenScope } from '@/ui_kit/screen_model';
import { launch } from '../user_services/user_services';
import { MainShellScreen } from './main_shell_screen';

vi.mock('../user_services/user_services', () => ({
  launch: vi.fn(),
  refreshUnreadCounts: vi.fn(),
  unreadOnMessagesTab: () => 3,
}));

beforeEach(() => {
  vi.mocked(launch).mockClear();
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  // Simulates a phone that is never idle.
  vi.stubGlobal('requestIdleCallback', () => 0);
});

test.each([
  ['start at once if the user opens the messages tab', false, 1],
  ['do not start after a logout', true, 0],
])('the user services %s', async (_, leaves, launches) => {
  const screen = new MainShellScreen(new ScreenScope());
  screen.load();
  if (leaves) await notifySessionCleared();
  screen.tap('messages');
  await expect.poll(() => screen.unreadMessages).toBe(3);
  expect(launch).toHaveBeenCalledTimes(launches);
  screen.scope.close();
});
