import { observer } from 'mobx-react-lite';
import { findCatalogueGame } from '@/games/game_catalogue';
import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import type { ProviderRankEntry } from '../public_provider';

const medalColors: Record<number, string> = { 1: '#ffb020', 2: '#9ca3af', 3: '#d08b5b' };

interface RankRowProps {
  entry: ProviderRankEntry;
  onTap: () => void;
}

export const RankRow = observer(({ entry, onTap }: RankRowProps) => {
  const { rank, displayName, valueText, primaryGameId } = entry;
  const game = findCatalogueGame(primaryGameId);
  return (
    <Tappable onTap={onTap} className="flex min-h-48 w-full items-center px-16 py-7 text-left">
      <span
        className="min-w-22 shrink-0 text-center text-13 font-extrabold text-secondary italic tabular-nums"
        style={{ color: medalColors[rank] }}
      >
        {rank < 1 ? '·' : rank}
      </span>
      <span className="mr-10 ml-6">
        <RankAvatar entry={entry} size={34} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate text-[0.84375rem] font-semibold">{displayName}</span>
        {game && <span className="block truncate text-11 text-secondary">{game.name}</span>}
      </span>
      <span className="ml-8 shrink-0 text-13 font-extrabold text-accent tabular-nums">{valueText}</span>
    </Tappable>
  );
});

export const RankAvatar = ({ entry, size }: { entry: ProviderRankEntry; size: number }) => (
  <InitialAvatar
    id={entry.publicUserId}
    name={entry.displayName}
    url={entry.avatarUrl}
    size={size}
    emptyLetter="神"
  />
);
