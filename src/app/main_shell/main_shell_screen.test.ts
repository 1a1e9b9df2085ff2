import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, push, replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import { MainShellScreen } from './main_shell_screen';
import { requestBrowseProviders, requestMainTab } from './requests';

const blank = page(() => () => null);
let screen: MainShellScreen;

/** A tab's page that has come to the screen. */
function showPage(index: number) {
  const actions = { reselect: vi.fn(), scrollToTop: vi.fn(), openRequest: vi.fn() };
  screen.tabs[index]?.receiveActions(actions);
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

test('only a double tap on the shown tab refreshes it', () => {
  const home = showPage(0);
  screen.tap(0);
  vi.advanceTimersByTime(400);
  screen.tap(0);
  expect([home.reselect, home.scrollToTop].map(({ mock }) => mock.calls.length)).toEqual([0, 2]);
  vi.advanceTimersByTime(100);
  screen.tap(0);
  expect(home.reselect).toHaveBeenCalledOnce();

  // The first of these taps only leads to the tab.
  const groups = showPage(1);
  screen.tap(1);
  screen.tap(1);
  expect(groups.reselect).not.toHaveBeenCalled();
  screen.tap(1);
  expect(groups.reselect).toHaveBeenCalledOnce();
});

test('the bar is black only while the community shows its video', () => {
  screen.setImmersive(true);
  expect(screen.isImmersive).toBe(false);
  screen.tap(2);
  expect(screen.isImmersive).toBe(true);
  screen.tap(3);
  expect(screen.isImmersive).toBe(false);
});

test('a request closes what lies over the tabs and reaches its page once that is there', () => {
  replaceAll(blank);
  void push(blank);
  requestMainTab(2, true);
  expect([screen.index, stack.open.length]).toEqual([2, 1]);
  requestBrowseProviders('7');
  expect(screen.index).toBe(0);

  expect(showPage(2).openRequest).not.toHaveBeenCalled();
  expect(showPage(0).openRequest).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ browseProviders: true, gameId: '7' }),
  );
});
