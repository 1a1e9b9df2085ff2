import { observer } from 'mobx-react-lite';
import { useImperativeHandle, useRef } from 'react';
import { pages } from '@/app/navigation/pages';
import type { TabPage } from '@/app/navigation/tab_page';
import { readOptionalId } from '@/core/values/list_readers';
import { glideTo } from '@/ui_kit/lists/glide';
import { push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CheckIcon from '~icons/ic/round-check';
import { HomeGameSection } from './games';
import { HomeHeaderBackdrop, HomeHeaderBar } from './home_header';
import { HomeScreen } from './home_screen';
import { PlatformStatsStrip } from './platform_stats_strip';
import { ProvidersSection } from './providers_section';
import { HomeServiceEntries } from './service_entries';

const guarantees = ['平台担保', '超时退款', '实名认证', '先行赔付', '24h 客服'];

/** Always fits on one line, because the text shrinks with the screen. */
const GuaranteesStrip = () => (
  <ul className="flex min-h-30 items-center justify-between px-12 text-[min(0.625rem,(100vw-24px)/33)]">
    {guarantees.map((guarantee) => (
      <li
        key={guarantee}
        className="flex items-center gap-[0.2em] px-[0.6em] whitespace-nowrap text-secondary"
      >
        <CheckIcon className="size-[1.2em] text-accent" />
        {guarantee}
      </li>
    ))}
  </ul>
);

/** The first tab: service entries, games and the list of providers. */
export const HomePage: TabPage = observer(({ bottomSpace, ref }) => {
  const screen = useScreen((scope) => new HomeScreen(scope));
  const list = useRef<HTMLDivElement>(null);
  const providersStart = useRef<HTMLDivElement>(null);

  const browseProviders = (gameId?: string) => {
    if (!screen.browseProviders(gameId)) return;
    // Waits until the list has its new height.
    requestAnimationFrame(() => {
      if (list.current && providersStart.current) glideTo(list.current, providersStart.current.offsetTop);
    });
  };

  useImperativeHandle(ref, () => ({
    reselect() {
      if (list.current) glideTo(list.current, 0);
      return screen.refreshHome();
    },
    openRequest: ({ browseProviders: isWanted, gameId }) => isWanted && browseProviders(gameId),
  }));

  return (
    <div className="home-page relative flex h-full flex-col">
      <HomeHeaderBackdrop />
      <HomeHeaderBar title="Tavrel" searchHint="大神ID或昵称" searchScope="providers" />
      <div className="min-h-0 grow">
        <ProvidersSection
          providers={screen.providers}
          onRefresh={screen.refreshHome}
          onRetry={screen.retry}
          isRefreshed={screen.isRefreshed}
          bottomSpace={bottomSpace}
          scroller={list}
          start={providersStart}
        >
          <div className="home-top px-16 pt-2 pb-16">
            <HomeServiceEntries />
          </div>
          <HomeGameSection
            games={screen.games}
            onSelect={({ id }) => browseProviders(readOptionalId(id))}
            onMore={() => push(pages.allGames)}
          />
          <div className="pt-4 pb-10">
            <GuaranteesStrip />
          </div>
          <div className="px-16 pt-2 pb-10">
            <PlatformStatsStrip figures={screen.figures} />
          </div>
        </ProvidersSection>
      </div>
    </div>
  );
});
