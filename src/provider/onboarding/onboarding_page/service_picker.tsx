/*
 * Renders the two selection steps: first the games, then the service directions and regions for
 * each selected game. The components hold no state of their own. They read the screen's
 * DirectionSelection while rendering and send taps back to the screen, and as MobX observers they
 * render again when the selection changes. Directions granted earlier appear beside the new ones
 * but are marked with a label and get no region chips.
 */
import { observer } from 'mobx-react-lite';
import { zoneOptions } from '@/games/game_catalogue';
import { ServiceTypeIcon } from '@/games/service_marks';
import { type ServiceType, serviceTypeShortLabel, serviceTypes } from '@/games/service_types';
import { EmptyStateView, RetryPill } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { OptionChipGroup } from '@/ui_kit/chips/filter_chips';
import { GameIcon } from '@/ui_kit/media/game_icon';
import GamesIcon from '~icons/ic/outline-sports-esports';
import ChosenIcon from '~icons/ic/round-check-circle';
import OpenIcon from '~icons/ic/round-radio-button-unchecked';
import SwapIcon from '~icons/ic/round-swap-horiz';
import type { OnboardableGame } from '../application';
import { SectionHeading, section } from './cards';
import type { OnboardingScreen } from './onboarding_screen';

interface PickerProps {
  /**
   * Passed as the object rather than as single values: each observer reads its own fields during
   * render, and those reads are what MobX tracks.
   */
  screen: OnboardingScreen;
}

/**
 * Without a known limit the bare count is shown: 2 of at most 3 gives "2 / 3", and 2 with an
 * undefined limit gives 2.
 */
const ofLimit = (count: number, limit: number | undefined) => (limit ? `${count} / ${limit}` : count);

/** The games, in two columns if the names fit. */
export const GamePicker = observer(({ screen }: PickerProps) => {
  // `load` is handed to RetryPill detached from `screen`, so it has to work without its receiver.
  // The retry pill appears just when there are no games and the catalogue failed to load; a
  // catalogue kept from an earlier load stays usable after a failed refresh.
  const { selection, entitlement, isForMore, missing, load } = screen;
  // chosenGames also contains games granted earlier, so they count in the subtitle: one granted
  // and one new game under a limit of 3 read "2 / 3".
  const { games, chosenGames, maxGames } = selection;
  return (
    <section className={section}>
      <SectionHeading
        title={isForMore ? '新增游戏' : '先选游戏'}
        subtitle={`已选 ${ofLimit(chosenGames.length, maxGames)} 个游戏`}
      />
      {entitlement?.provider && (
        <p className="mt-8 text-12 font-bold text-accent">当前服务权益：{entitlement.levelName}</p>
      )}
      {maxGames === 1 && <Hint>基础权益只能选 1 个游戏，点其他游戏会自动切换</Hint>}
      {games.length ? (
        <div className="mt-14 grid grid-cols-[repeat(auto-fill,minmax(max(94px+1.6rem,50%-6px),1fr))] gap-10">
          {games.map((game) => (
            <GameTile key={game.id} game={game} screen={screen} />
          ))}
        </div>
      ) : missing.includes('游戏目录') ? (
        <div className="py-24">
          <RetryPill message="游戏目录加载失败" onRetry={load} />
        </div>
      ) : (
        <EmptyStateView compact icon={GamesIcon} title="暂无开放入驻的游戏" />
      )}
    </section>
  );
});

const Hint = ({ children }: { children: string }) => (
  <p className="mt-8 text-12 text-secondary">{children}</p>
);

/**
 * Shared by the game tiles and the service rows. The class names are written out in full because
 * Tailwind finds them by scanning the source text.
 */
const tile = (isChosen: boolean) =>
  isChosen ? 'border-accent bg-(--color-accent)/10' : 'border-border bg-page-background';

const GameTile = observer(({ game, screen }: PickerProps & { game: OnboardableGame }) => {
  const { selection } = screen;
  // Also true for a granted game, which therefore looks pressed although
  // DirectionSelection.toggleGame refuses to remove it.
  const isChosen = selection.hasGame(game.id);
  return (
    <Tappable
      aria-pressed={isChosen}
      quiet={isChosen}
      onTap={() => screen.toggleGame(game)}
      press="shrink"
      className={`flex min-h-60 items-center gap-8 rounded-14 border p-10 text-start ${tile(isChosen)}`}
    >
      <GameIcon game={game} size={36} />
      <span className="line-clamp-2 min-w-0 grow text-13 font-bold">{game.name}</span>
      <Mark isChosen={isChosen} opened={selection.opened.has(game.id) && '已有'} />
    </Tappable>
  );
});

interface MarkProps {
  isChosen: boolean;
  /** The label if it was granted before. */
  opened: string | false;
}

function Mark({ isChosen, opened }: MarkProps) {
  // The label takes the place of the icon, since a grant cannot be switched off here. Callers
  // build it with `&&`, hence the `false` in the type.
  if (opened) return <span className="shrink-0 text-11 font-bold text-secondary">{opened}</span>;
  const Drawing = isChosen ? ChosenIcon : OpenIcon;
  return <Drawing className={`size-20 shrink-0 ${isChosen ? 'text-accent' : 'text-tertiary/60'}`} />;
}

/** The services and regions for each selected game. */
export const DirectionPicker = observer(({ screen }: PickerProps) => {
  // maxDirections is undefined until the entitlement is known. The subtitle and the hint about
  // switching are then left out.
  const { chosenGames, maxDirections } = screen.selection;
  return (
    <section className={section}>
      <SectionHeading
        title="再选服务方向"
        subtitle={maxDirections === undefined ? undefined : `每个游戏最多 ${maxDirections} 个服务方向`}
      >
        <Tappable
          onTap={() => screen.goTo('games')}
          className="tap flex min-h-32 shrink-0 items-center gap-4 rounded-full bg-accent-tint px-12 text-12 font-extrabold text-accent"
        >
          <SwapIcon className="size-16" />
          重选游戏
        </Tappable>
      </SectionHeading>
      {maxDirections === 1 && <Hint>基础权益每个游戏只能选 1 个方向，点另一个会自动切换</Hint>}
      {chosenGames.length ? (
        chosenGames.map((game) => <GameDirections key={game.id} game={game} screen={screen} />)
      ) : (
        <Hint>还没选游戏，先回去挑一个吧</Hint>
      )}
    </section>
  );
});

/**
 * Rows follow the order of the shared serviceTypes list, not that of the game, so a service has
 * the same relative place under each game. A type that is not in the shared list gets no row.
 */
const GameDirections = observer(({ game, screen }: PickerProps & { game: OnboardableGame }) => {
  const { selection } = screen;
  // Granted and new directions share one limit, just as in toggleDirection. One granted and one
  // new direction under a limit of 2 read "2 / 2". The sum counts nothing twice because
  // toggleDirection and prefill keep granted types out of the new ones.
  const count = selection.openedDirectionsOf(game.id).length + selection.newDirectionsOf(game.id).length;
  return (
    <div className="mt-18 border-t pt-16">
      <h3 className="flex items-center gap-8 text-14 font-extrabold">
        <GameIcon game={game} size={28} />
        <span className="min-w-0 grow truncate">{game.name}</span>
        <span className="text-12 font-bold text-secondary tabular-nums">
          {ofLimit(count, selection.maxDirections)}
        </span>
      </h3>
      {serviceTypes
        .filter((type) => game.serviceTypes.includes(type))
        .map((type) => (
          <ServiceDirection key={type} game={game} serviceType={type} screen={screen} />
        ))}
    </div>
  );
});

/**
 * The Record type makes the compiler demand a text here for each ServiceType that is added.
 */
const descriptions: Record<ServiceType, string> = {
  COMPANION: '用技术与陪伴，让每一局都更有趣',
  COACHING: '用操作与经验，帮助玩家高效达成目标',
};

interface ServiceDirectionProps extends PickerProps {
  game: OnboardableGame;
  serviceType: ServiceType;
}

const ServiceDirection = observer(({ game, serviceType, screen }: ServiceDirectionProps) => {
  const { selection } = screen;
  // A granted direction looks pressed like a new one, but a tap cannot change it, and its mark is
  // a label.
  const isOpened = selection.openedDirectionsOf(game.id).includes(serviceType);
  // Controls the region chips. Deselecting the direction hides them, yet the selection keeps the
  // regions, so they are ticked again when it is selected once more.
  const isNew = selection.newDirectionsOf(game.id).includes(serviceType);
  // A new object on each render is fine, because the selection stores regions under a key made
  // from both values, such as "1#COMPANION", and not by identity.
  const direction = { gameId: game.id, serviceType };
  return (
    <>
      <Tappable
        aria-pressed={isOpened || isNew}
        quiet={isOpened || isNew}
        onTap={() => screen.toggleDirection(game, serviceType)}
        press="shrink"
        className={`mt-10 flex w-full items-center gap-12 rounded-14 border p-12 text-start ${tile(isOpened || isNew)}`}
      >
        <ServiceTypeIcon serviceType={serviceType} size={38} />
        <span className="min-w-0 grow">
          <span className="block text-14 font-extrabold">{serviceTypeShortLabel(serviceType)}</span>
          <span className="mt-2 block text-12 text-secondary">{descriptions[serviceType]}</span>
        </span>
        <Mark isChosen={isNew} opened={isOpened && '已开通'} />
      </Tappable>
      {isNew && game.zones.length > 0 && (
        <div className="px-2 pt-12 pb-6">
          <p className="mb-10 text-12 text-secondary">
            <b className="text-13 text-primary">能接的区服</b>
            <b className="text-companion"> *</b>　至少选一个，只会收到这些区服的订单
          </p>
          <OptionChipGroup
            multiSelect
            options={zoneOptions(game.zones)}
            selectedValues={new Set(selection.zoneIdsOf(direction))}
            onChanged={(zoneIds) => screen.setZones(direction, zoneIds)}
          />
        </div>
      )}
    </>
  );
});
