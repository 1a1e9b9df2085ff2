import { expect, test, vi } from 'vitest';
import { preferences } from '@/platform/storage';
import { globalCache } from '../storage/cache_store';
import { appearance, hapticSetting } from './appearance';

test("the page follows the chosen theme, or the system's by default", () => {
  const system = Object.assign(new EventTarget(), { matches: true });
  vi.spyOn(window, 'matchMedia').mockReturnValue(system as unknown as MediaQueryList);
  const shown = () => document.documentElement.dataset.theme;
  globalCache.write('appearance.themeMode', ' LIGHT ');
  appearance.loadThemeMode();
  expect(shown()).toBe('light');

  appearance.setThemePreference('system');
  expect(shown()).toBe('dark');
  system.dispatchEvent(Object.assign(new Event('change'), { matches: false }));
  expect(shown()).toBe('light');
  expect(globalCache.read('appearance.themeMode')).toBe('system');
});

test('taps vibrate unless the user switched it off', () => {
  for (const [stored, enabled] of [
    ['false', true],
    [false, false],
    [undefined, true],
  ] as const) {
    if (stored === undefined) preferences.remove('kelvaro.cache.global.operation_haptic_enabled');
    globalCache.write('operation_haptic_enabled', stored);
    hapticSetting.load();
    expect(hapticSetting.enabled).toBe(enabled);
  }
});
