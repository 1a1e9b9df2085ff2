import { appearance, type ThemePreference } from '@/core/config/appearance';
import { type OptionSheetItem, showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import SystemIcon from '~icons/ic/round-brightness-auto';
import DarkIcon from '~icons/ic/round-dark-mode';
import LightIcon from '~icons/ic/round-light-mode';

export const THEME_LABELS: Record<ThemePreference, string> = {
  system: '跟随系统',
  light: '浅色',
  dark: '深色',
};

const OPTIONS: OptionSheetItem<ThemePreference>[] = [
  {
    value: 'system',
    title: '跟随系统',
    subtitle: '自动匹配设备的浅色或深色外观',
    icon: SystemIcon,
    iconColor: '#8B5CF6',
  },
  {
    value: 'light',
    title: '浅色模式',
    subtitle: '始终使用明亮、清晰的界面',
    icon: LightIcon,
    iconColor: '#F59E0B',
  },
  {
    value: 'dark',
    title: '深色模式',
    subtitle: '始终使用更柔和的深色界面',
    icon: DarkIcon,
    iconColor: '#6366F1',
  },
];

export async function chooseTheme() {
  const choice = await showOptionSheet({
    title: '主题模式',
    options: OPTIONS,
    selected: appearance.preference,
  });
  if (choice) appearance.setThemePreference(choice);
}
