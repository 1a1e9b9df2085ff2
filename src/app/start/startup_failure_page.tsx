import { useEffect } from 'react';
import type { PageView } from '@/ui_kit/navigation';
import { removeLaunchScreen } from './launch_screen';

/** Shown in place of the app when its configuration cannot be read. */
export const StartupFailurePage: PageView = () => {
  useEffect(removeLaunchScreen, []);
  return (
    <main className="flex h-full items-center justify-center px-32 text-center text-secondary">
      应用配置加载失败，请更新应用或稍后重试。
    </main>
  );
};
