import { observer } from 'mobx-react-lite';
import { findCatalogueGame } from '@/games/game_catalogue';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { ProviderProfile, ServiceAuthorization } from '../provider_record';
import { MAX_DISPLAY_GAMES } from '../provider_rules';
import { DisplayGamesScreen } from './display_games_screen';

interface DisplayGamesParams {
  profile: ProviderProfile;
  authorizations: readonly ServiceAuthorization[];
}

export const DisplayGamesPage: PageView<DisplayGamesParams, boolean> = observer(
  ({ profile, authorizations, close }) => {
    const screen = useScreen((scope) => new DisplayGamesScreen(scope, profile, authorizations));
    const save = async () => {
      if (await screen.save()) close(true);
    };
    return (
      <PageFrame
        title="展示游戏"
        subtitle="大神列表卡片上展示的游戏"
        className="scroll-y px-16 pt-8 pb-24"
        foot={
          <FootBar>
            <PrimaryActionButton label="保存展示游戏" onPressed={save} busy={screen.scope.isBusy('save')} />
          </FootBar>
        }
      >
        <p className="rounded-12 bg-accent-tint p-12 text-12 leading-[1.5]">
          已选 {screen.selected.length}/{MAX_DISPLAY_GAMES}，按勾选顺序展示。只选 1 个时显示游戏图标和名称，选
          2 个及以上只显示图标。
        </p>
        <ul className="mt-12 divide-y overflow-hidden rounded-16 border bg-surface">
          {screen.games.map((game) => (
            <li key={game.gameId}>
              <GameRow screen={screen} served={game} />
            </li>
          ))}
        </ul>
      </PageFrame>
    );
  },
);

interface GameRowProps {
  screen: DisplayGamesScreen;
  served: ServiceAuthorization;
}

const GameRow = observer(({ screen, served: { gameId, gameName, gameIconUrl } }: GameRowProps) => {
  const place = screen.selected.indexOf(gameId);
  const isChosen = place >= 0;
  const game = findCatalogueGame(gameId) ?? {
    id: gameId,
    name: gameName || '未知游戏',
    themeColor: 'var(--color-accent)',
    iconUrl: gameIconUrl,
  };
  return (
    <Tappable
      label={game.name}
      aria-pressed={isChosen}
      disabled={screen.scope.isBusy('save')}
      onTap={() => screen.toggle(gameId)}
      press="tint"
      className="flex w-full items-center gap-12 px-14 py-12 text-start"
    >
      <GameIcon game={game} size={40} radius={10} />
      <span className="min-w-0 grow">
        <span className="block truncate text-15 font-bold">{game.name}</span>
        {!screen.isActive(gameId) && (
          <span className="mt-2 block text-11 text-secondary">授权生效后才会展示</span>
        )}
      </span>
      <span
        className={`flex size-24 shrink-0 items-center justify-center rounded-full border-[1.5px] text-12 font-extrabold text-on-accent transition ${
          isChosen ? 'border-transparent bg-accent' : 'border-(--text-color-tertiary)/40'
        }`}
      >
        {isChosen && place + 1}
      </span>
    </Tappable>
  );
});
