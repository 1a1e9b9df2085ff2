import { appearance } from '@/core/config/appearance';

export interface AppPalette {
  isDark: boolean;
  pageBackground: string;
  surface: string;
  textPrimary: string;
  textSecondary: string;
  textTertiary: string;
  accent: string;
}

const LIGHT: AppPalette = {
  isDark: false,
  pageBackground: '#f6f7ff',
  surface: '#fff',
  textPrimary: '#18182a',
  textSecondary: '#5c5c72',
  textTertiary: '#9494a8',
  accent: '#735aff',
};

const DARK: AppPalette = {
  isDark: true,
  pageBackground: '#10111a',
  surface: '#242638',
  textPrimary: '#eeeef8',
  textSecondary: '#a8a8bc',
  textTertiary: '#6e6e82',
  accent: '#9b8aff',
};

/**
 * The current theme's colours for places that our style sheets do not reach: documents in frames and the
 * phone's own pages. Everything else uses the tokens in `style.css`, which have the same values.
 */
export const appPalette = (): AppPalette => (appearance.theme === 'dark' ? DARK : LIGHT);

/** The same in both themes, for colours that are stored as data. */
export const brandColor = '#735aff';

/** From left to right. */
export const brandGradient = [brandColor, '#ec4899'] as const;
