import type { ComponentProps } from 'react';
import { GameIcon } from './game_icon';

interface StackedGameIconsProps {
  games: readonly ComponentProps<typeof GameIcon>['game'][];
  size: number;
  /** The distance from one icon to the next. */
  step: number;
  /** Those beyond it are counted. */
  most?: number;
  showsRest?: boolean;
}

/** Overlapping icons of several games. */
export function StackedGameIcons({ games, size, step, most = 3, showsRest = false }: StackedGameIconsProps) {
  const distinct = games.filter(({ id }, index) => games.findIndex((other) => other.id === id) === index);
  if (!distinct.length) return null;
  const rest = distinct.length - most;
  return (
    <span className="flex shrink-0 items-center">
      {distinct.slice(0, most).map((game, index) => (
        <span
          key={game.id}
          className="rounded-full bg-surface p-2"
          style={{ marginInlineStart: index ? step - size : 0, width: size, height: size }}
        >
          <GameIcon game={game} size={size - 4} radius={size / 2} />
        </span>
      ))}
      {showsRest && rest > 0 && <span className="ms-4 text-11 font-bold text-tertiary">+{rest}</span>}
    </span>
  );
}
