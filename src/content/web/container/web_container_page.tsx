import { observer } from 'mobx-react-lite';
import { PageHeader } from '@/ui_kit/basics/page_header';
import { type PageView, useLayer } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { youthMode } from '@/youth_mode/youth_mode';
import type { WebContainerParams } from '../container_params';
import { showPageActions } from './page_actions';
import { TabStrip } from './tab_strip';
import { TabView } from './tab_view';
import { WebContainerScreen } from './web_container_screen';

/** The in-app browser. Back closes it with all its tabs, not the last visited page. */
export const WebContainerPage: PageView<WebContainerParams> = observer(({ close, ...params }) => {
  const layer = useLayer();
  const screen = useScreen(
    (scope) =>
      new WebContainerScreen(scope, params, {
        isUncovered: () => !layer?.isCovered && layer?.phase !== 'leaving' && !youthMode.isLocked,
        isLeaving: () => layer?.phase === 'leaving',
        close,
      }),
  );
  // Restricted programs have no menu, because it leads out of the app.
  const hasActions = params.miniProgram?.restricted === false;
  return (
    <div className="flex size-full flex-col ps-[env(safe-area-inset-left,0px)] pe-[env(safe-area-inset-right,0px)]">
      <PageHeader
        title={screen.title}
        subtitle={screen.subtitle}
        onBack={screen.close}
        onMore={hasActions ? () => showPageActions(screen) : undefined}
      />
      {screen.tabs.length > 1 && <TabStrip screen={screen} />}
      <main className="relative min-h-0 grow">
        {screen.tabs.map((tab) => (
          <TabView
            key={tab.key}
            tab={tab}
            name={screen.titleOf(tab)}
            isShown={tab === screen.current}
            onOpenInBrowser={params.miniProgram?.restricted ? undefined : screen.openInBrowser}
          />
        ))}
        {screen.notice && (
          <p
            role="status"
            className="pointer-events-none absolute inset-x-0 top-0 truncate bg-page-background bg-linear-to-b from-accent-tint to-accent-tint px-12 py-7 text-center text-12 font-extrabold"
          >
            {screen.notice}
          </p>
        )}
      </main>
    </div>
  );
});
