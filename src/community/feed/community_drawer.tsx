import { observer } from 'mobx-react-lite';
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { type GameCategory, gameCatalogue } from '@/games/game_catalogue';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { slide, useGesture } from '@/ui_kit/gestures';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { type PageView, page, push } from '@/ui_kit/navigation';
import type { Icon } from '@/ui_kit/theme/icon';
import AllIcon from '~icons/ic/round-category';
import PublishIcon from '~icons/ic/round-edit-note';
import OwnPostsIcon from '~icons/ic/round-history';
import { communityGameFilter } from './game_filter';

/** The chosen action. A chosen game has already been set in the filter. */
type DrawerAnswer = 'publish' | 'ownPosts';

const LEAVING_MS = 200;
const FLICK = 0.4;

interface EntryProps {
  icon: Icon;
  label: string;
  onTap: () => void;
}

const DrawerEntry = ({ icon: Drawing, label, onTap }: EntryProps) => (
  <Tappable onTap={onTap} className="flex w-full items-center gap-12 py-12 text-14 font-bold">
    <span className="flex size-36 items-center justify-center rounded-[11px] bg-surface text-accent">
      <Drawing className="size-17" />
    </span>
    {label}
  </Tappable>
);

interface GameCellProps {
  label: string;
  color: string;
  icon: ReactNode;
  selected: boolean;
  onTap: () => void;
}

const GameCell = ({ label, color, icon, selected, onTap }: GameCellProps) => (
  <Tappable
    aria-pressed={selected}
    onTap={onTap}
    style={{ '--tone': color } as CSSProperties}
    className={`flex min-h-42 min-w-0 items-center gap-8 rounded-10 border px-10 py-6 text-start text-13 leading-[1.25] ${
      selected ? 'border-(--tone) bg-(--tone)/16 font-bold text-tone' : 'bg-surface font-medium'
    }`}
  >
    {icon}
    <span className="line-clamp-2">{label}</span>
  </Tappable>
);

const AllGamesIcon = () => (
  <span className="flex size-22 shrink-0 items-center justify-center rounded-[7px] bg-accent/20 text-accent">
    <AllIcon className="size-13" />
  </span>
);

/** Refreshes the games. The known ones are shown meanwhile. */
function useGames(): readonly GameCategory[] | undefined {
  const [hasAsked, setHasAsked] = useState(false);
  useEffect(() => {
    gameCatalogue
      .getCatalogueGames()
      .catch(() => undefined)
      .finally(() => setHasAsked(true));
  }, []);
  return gameCatalogue.games ?? (hasAsked ? [] : undefined);
}

const CommunityDrawer: PageView<{ bottomSpace: string }, DrawerAnswer> = observer(
  ({ bottomSpace, close }) => {
    const panel = useRef<HTMLDivElement | null>(null);
    const games = useGames();
    const { gameId } = communityGameFilter;

    const leave = (answer?: DrawerAnswer) => {
      slide(panel.current, 'translateX(-100%)', LEAVING_MS);
      close(answer);
    };
    const choose = (id: string) => {
      communityGameFilter.gameId = id;
      leave();
    };
    const grab = useGesture<HTMLDivElement>(
      {
        take: ({ dx, dy }) => dx < -Math.abs(dy),
        move: ({ dx }) => slide(panel.current, `translateX(${Math.min(0, dx)}px)`, 0),
        end: ({ dx, vx }, cancelled) => {
          const isThrown = vx < -FLICK || -dx > (panel.current?.offsetWidth ?? 0) / 3;
          if (isThrown && !cancelled) leave();
          else slide(panel.current, '');
        },
      },
      panel,
    );

    return (
      <div className="absolute inset-0 bg-black/52 transition-colors duration-240 starting:bg-transparent">
        <Tappable
          label="关闭"
          quiet
          press="none"
          className="absolute inset-0 size-full"
          onTap={() => leave()}
        />
        <div
          ref={grab}
          role="dialog"
          aria-label="社区"
          className="absolute inset-y-0 start-0 flex w-[82%] max-w-400 touch-pan-y flex-col scroll-y bg-page-background px-16 pt-[calc(env(safe-area-inset-top,0px)+12px)] transition-transform duration-240 ease-out starting:-translate-x-full motion-reduce:transition-none"
          style={{ paddingBottom: `calc(${bottomSpace} + 20px)` }}
        >
          <h2 className="mb-16 text-[1.25rem] font-black">社区</h2>
          <DrawerEntry icon={PublishIcon} label="发帖" onTap={() => leave('publish')} />
          <DrawerEntry icon={OwnPostsIcon} label="我的动态" onTap={() => leave('ownPosts')} />
          <h3 className="mt-18 mb-8 text-12 font-bold text-tertiary">游戏筛选</h3>
          {games ? (
            <div className="grid grid-cols-2 gap-8">
              <GameCell
                label="全部"
                color="var(--color-accent)"
                icon={<AllGamesIcon />}
                selected={!gameId}
                onTap={() => choose('')}
              />
              {games.map((game) => (
                <GameCell
                  key={game.id}
                  label={game.name}
                  color={game.themeColor}
                  icon={<GameIcon game={game} size={22} radius={7} />}
                  selected={game.id === gameId}
                  onTap={() => choose(game.id)}
                />
              ))}
            </div>
          ) : (
            <div className="flex justify-center py-16">
              <LoadingIndicator />
            </div>
          )}
        </div>
      </div>
    );
  },
);

const communityDrawer = page(() => CommunityDrawer, 'overlay');

export const openCommunityDrawer = (bottomSpace: string) => push(communityDrawer, { bottomSpace });
