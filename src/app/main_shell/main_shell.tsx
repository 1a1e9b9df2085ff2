import { observer } from 'mobx-react-lite';
import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { FadeRiseIn } from '@/ui_kit/motion/entrance';
import { FaultBoundary, KeptPart, type PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { useBlackBars } from '@/ui_kit/theme/system_bars';
import './main_shell.css';
import { MainShellScreen } from './main_shell_screen';
import { BAR_HEIGHT, MainTabBar } from './main_tab_bar';
import type { ShellTab } from './shell_tab';
import { TABS } from './tabs';

// Preloads the home page while the session is being checked.
void TABS[0]?.load().catch(() => undefined);

const BOTTOM_SPACE = `calc(${BAR_HEIGHT} + 12px)`;

interface TabViewProps {
  tab: ShellTab;
  active: boolean;
  setImmersive: (immersive: boolean) => void;
}

const TabView = observer(({ tab, active, setImmersive }: TabViewProps) => {
  const { page: Page } = tab;
  if (Page) {
    return (
      <FaultBoundary onFault={tab.fail}>
        <Page
          active={active}
          bottomSpace={BOTTOM_SPACE}
          setImmersive={setImmersive}
          ref={tab.receiveActions}
        />
      </FaultBoundary>
    );
  }
  return (
    <div className="flex h-full items-center justify-center">
      {tab.loadFailed ? buildLoadFailureView({ onRetry: tab.load }) : <LoadingIndicator />}
    </div>
  );
});

export const MainShell: PageView = observer(() => {
  const screen = useScreen((scope) => new MainShellScreen(scope));
  const { isImmersive } = screen;
  useBlackBars(isImmersive);
  return (
    <div className={`relative h-full ${isImmersive ? 'bg-black' : 'bg-page-background'}`}>
      <FadeRiseIn trigger={screen.current} className="isolate h-full">
        {screen.tabs.map((tab) =>
          tab.isBuilt ? (
            <KeptPart key={tab.entry.name} shown={tab.entry.name === screen.current}>
              <main className="h-full">
                <TabView
                  tab={tab}
                  active={tab.entry.name === screen.current}
                  setImmersive={screen.setImmersive}
                />
              </main>
            </KeptPart>
          ) : null,
        )}
      </FadeRiseIn>
      <MainTabBar screen={screen} />
    </div>
  );
});
