import type { CSSProperties } from 'react';
import { firstLetter } from './first_letter';
import { NetworkImageView } from './network_image_view';

interface GameIconProps {
  game: { id: string; name: string; themeColor: string; iconUrl: string };
  size: number;
  radius?: number;
}

/** The picture of a game, or the first letter of its name in its colour. */
export function GameIcon({ game, size, radius = Math.round(size * 0.3) }: GameIconProps) {
  const { id, name, themeColor, iconUrl } = game;
  const box = { width: size, height: size, borderRadius: radius, fontSize: size * 0.5 };
  const letter = (
    <span aria-hidden="true" className="flex size-full items-center justify-center font-extrabold text-tone">
      {firstLetter(name, '游')}
    </span>
  );
  return (
    <NetworkImageView
      url={iconUrl}
      namespace="game_category_icons"
      cacheKey={`game:${id}`}
      placeholder={letter}
      className="bg-current/18"
      style={{ ...box, color: themeColor, '--tone': themeColor } as CSSProperties}
    />
  );
}
