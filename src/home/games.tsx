import { observer } from 'mobx-react-lite';
import { type UIEvent, useState } from 'react';
import { requestBrowseProviders } from '@/app/navigation/shell_requests';
import { readOptionalId } from '@/core/values/list_readers';
import { filterRealGames, type GameCategory, gameCatalogue } from '@/games/game_catalogue';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { PageView } from '@/ui_kit/navigation';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import MoreIcon from '~icons/ic/round-grid-view';
import GamesIcon from '~icons/ic/round-sports-esports';
import { splitHomeGames } from './game_pages';

interface GameProps {
  game: GameCategory;
  onSelect: (game: GameCategory) => void;
}

const FeaturedGameCard = ({ game, onSelect }: GameProps) => (
  <Tappable
    onTap={() => onSelect(game)}
    className="flex min-h-60 min-w-0 items-center gap-10 rounded-14 border px-8 py-7 text-start"
    style={{
      backgroundImage: `linear-gradient(135deg, color-mix(in srgb, ${game.themeColor} 16%, #0000), #0000)`,
    }}
  >
    <span className="flex size-44 shrink-0 items-center justify-center">
      <GameIcon game={game} size={40} />
    </span>
    <span className="line-clamp-2 text-13 leading-[1.3] font-bold text-balance">{game.name}</span>
  </Tappable>
);

const tileLook = 'flex min-w-0 flex-col items-center gap-6';
const tileLabelLook = 'max-w-full truncate px-2 text-[min(0.625rem,4.1vw)] leading-[1.3] text-secondary';

const GameGridTile = ({ game, onSelect }: GameProps) => (
  <Tappable onTap={() => onSelect(game)} className={tileLook}>
    <GameIcon game={game} size={44} radius={14} />
    <span className={tileLabelLook}>{game.name}</span>
  </Tappable>
);

const GameMoreTile = ({ onTap }: { onTap: () => void }) => (
  <Tappable data-testid="home-game-more" onTap={onTap} className={tileLook}>
    <span className="flex size-44 items-center justify-center rounded-14 border bg-surface text-secondary">
      <MoreIcon className="size-17" />
    </span>
    <span className={`${tileLabelLook} font-semibold`}>更多</span>
  </Tappable>
);

const PageDots = ({ count, current }: { count: number; current: number }) => (
  <div data-testid="home-game-dots" aria-hidden="true" className="mt-10 flex justify-center gap-6">
    {Array.from({ length: count }, (_, place) => (
      <span
        key={place}
        className={`h-6 rounded-full transition-[width,background-color] duration-240 ${
          place === current ? 'w-16 bg-accent' : 'w-6 bg-(--text-color-tertiary)/40'
        }`}
      />
    ))}
  </div>
);

const PER_ROW = 5;
/** The height of a row: an icon, its name in the current text size, and a gap. */
const ROW_AND_GAP = '0.8125rem + 62px';

const heightOf = (tiles: number) => `calc(${Math.ceil(tiles / PER_ROW)} * (${ROW_AND_GAP}) - 12px)`;

interface PagerProps {
  pages: GameCategory[][];
  onSelect: (game: GameCategory) => void;
  onMore: () => void;
}

function GamePager({ pages, onSelect, onMore }: PagerProps) {
  const [swipedTo, setSwipedTo] = useState(0);
  const last = pages.length - 1;
  const current = Math.min(swipedTo, last);
  const follow = ({ currentTarget: { scrollLeft, clientWidth } }: UIEvent<HTMLElement>) =>
    setSwipedTo(Math.round(scrollLeft / clientWidth));
  return (
    <>
      <div
        data-testid="home-game-pager"
        onScroll={follow}
        className="no-scrollbar flex snap-x snap-mandatory items-start overflow-x-auto overflow-y-hidden transition-[height] duration-220"
        style={{ height: heightOf(pages[current]!.length + (current === last ? 1 : 0)) }}
      >
        {pages.map((games, place) => (
          <div
            key={place}
            className="grid w-full shrink-0 snap-start snap-always auto-rows-[calc(0.8125rem+50px)] grid-cols-5 gap-y-12"
          >
            {games.map((game) => (
              <GameGridTile key={game.id} game={game} onSelect={onSelect} />
            ))}
            {place === last && <GameMoreTile onTap={onMore} />}
          </div>
        ))}
      </div>
      {pages.length > 1 && <PageDots count={pages.length} current={current} />}
    </>
  );
}

interface HomeGameSectionProps extends Omit<PagerProps, 'pages'> {
  games: readonly GameCategory[];
}

/** The games on the home page: featured ones as cards, the others in pages. */
export function HomeGameSection({ games, onSelect, onMore }: HomeGameSectionProps) {
  const { featured, pages } = splitHomeGames(games);
  if (!featured.length && !pages.length) return null;
  return (
    <section aria-label="游戏" className="px-16 py-4">
      {featured.length > 0 && (
        <div data-testid="home-game-featured" className="mb-12 grid grid-cols-2 gap-10 last:mb-0">
          {featured.map((game) => (
            <FeaturedGameCard key={game.id} game={game} onSelect={onSelect} />
          ))}
        </div>
      )}
      {pages.length > 0 && <GamePager pages={pages} onSelect={onSelect} onMore={onMore} />}
    </section>
  );
}

class AllGamesScreen {
  constructor(readonly scope: ScreenScope) {}

  readonly load = () => this.scope.latest('games', () => gameCatalogue.getCatalogueGames());
}

/** All games. A tap returns to the home page and filters the providers. */
export const AllGamesPage: PageView = observer(() => {
  const { scope, load } = useScreen((own) => new AllGamesScreen(own));
  const games = filterRealGames(gameCatalogue.games ?? []);
  const body = () => {
    if (games.length) return <GameGrid games={games} />;
    if (gameCatalogue.games) return <EmptyStateView icon={GamesIcon} title="暂无游戏品类" />;
    return (
      <AwaitedView
        loadingText="正在加载游戏品类"
        failure={scope.failure('games')}
        failureTitle="游戏品类加载失败"
        onRetry={load}
      />
    );
  };
  return (
    <PageFrame title="全部游戏" className="scroll-y">
      {body()}
    </PageFrame>
  );
});

const GameGrid = ({ games }: { games: readonly GameCategory[] }) => (
  <div className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
    <p className="text-12 text-secondary">共 {games.length} 款游戏品类</p>
    <div className="mt-12 grid grid-cols-4 gap-x-8 gap-y-14">
      {games.map((game) => (
        <Tappable
          key={game.id}
          onTap={() => requestBrowseProviders(readOptionalId(game.id))}
          className="flex aspect-[0.82] min-w-0 flex-col items-center justify-center gap-8 rounded-[18px] border bg-surface px-4 py-8"
        >
          <GameIcon game={game} size={48} radius={14} />
          <span className="max-w-full truncate text-[min(0.6875rem,4.2vw)]">{game.name}</span>
        </Tappable>
      ))}
    </div>
  </div>
);
