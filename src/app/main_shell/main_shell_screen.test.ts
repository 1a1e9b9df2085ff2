import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, push, replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import { type MainTab, requestBrowseProviders, requestMainTab } from '../navigation/shell_requests';
import { MainShellScreen } from './main_shell_screen';

const blank = page(() => () => null);
let screen: MainShellScreen;

/** Simulates a mounted tab page and returns its mocked actions. */
function showPage(name: MainTab) {
  const actions = { reselect: vi.fn(), scrollToTop: vi.fn(), openRequest: vi.fn() };
  screen.tabs.find(({ entry }) => entry.name === name)!.receiveActions(actions);
  return actions;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  screen = new MainShellScreen(new ScreenScope());
});
afterEach(() => {
  screen.scope.close();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('only a double tap on the selected tab refreshes it', () => {
  const home = showPage('home');
  screen.tap('home');
  vi.advanceTimersByTime(400);
  screen.tap('home');
  expect([home.reselect, home.scrollToTop].map(({ mock }) => mock.calls.length)).toEqual([0, 2]);
  vi.advanceTimersByTime(100);
  screen.tap('home');
  expect(home.reselect).toHaveBeenCalledOnce();

  // The first tap only selects the tab.
  const groups = showPage('groups');
  screen.tap('groups');
  screen.tap('groups');
  expect(groups.reselect).not.toHaveBeenCalled();
  screen.tap('groups');
  expect(groups.reselect).toHaveBeenCalledOnce();
});

test('the tab bar is black only while the community shows a video', () => {
  screen.setImmersive(true);
  expect(screen.isImmersive).toBe(false);
  screen.tap('community');
  expect(screen.isImmersive).toBe(true);
  screen.tap('messages');
  expect(screen.isImmersive).toBe(false);
});

test('a request closes the pages above the tabs and waits until the tab has loaded', () => {
  replaceAll(blank);
  void push(blank);
  requestMainTab('community', true);
  expect([screen.current, stack.open.length]).toEqual(['community', 1]);
  requestBrowseProviders('7');
  expect(screen.current).toBe('home');

  expect(showPage('community').openRequest).not.toHaveBeenCalled();
  expect(showPage('home').openRequest).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ browseProviders: true, gameId: '7' }),
  );
});
