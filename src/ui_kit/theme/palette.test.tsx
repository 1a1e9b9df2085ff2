import { readdirSync, readFileSync } from 'node:fs';
import { afterEach, expect, it } from 'vitest';
import { appearance } from '@/core/config/appearance';
import { appPalette, brandGradient } from './palette';

const sheet = readFileSync('src/style.css', 'utf8');
const [light = '', dark = ''] = [
  sheet.split('@layer base')[0],
  /\[data-theme="dark"\] \{([^}]*)\}/.exec(sheet)?.[1],
];

afterEach(() => appearance.setThemePreference('system'));

it.each([
  ['light', light],
  ['dark', dark],
] as const)('gives the same colours as the style sheet in the %s theme', (theme, tokens) => {
  appearance.setThemePreference(theme);
  const { isDark, ...colours } = appPalette();
  expect(isDark).toBe(theme === 'dark');
  for (const [name, colour] of Object.entries(colours)) {
    const token = name
      .replace(/^text/, 'text-color')
      .replace(/^(?!text)/, 'color-')
      .replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    expect(tokens).toContain(`--${token}: ${colour};`);
  }
  expect(light).toContain(`linear-gradient(90deg, ${brandGradient.join(', ')})`);
});

it('the violet is defined in one place, and other files use its token', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.(tsx?|css)$/.test(file) && !/^style\.css$|theme\/palette/.test(file),
  );
  expect(files.filter((file) => /#735aff/i.test(readFileSync(`src/${file}`, 'utf8')))).toEqual([]);
});
