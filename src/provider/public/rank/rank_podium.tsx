import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { findCatalogueGame } from '@/games/game_catalogue';
import { Tappable } from '@/ui_kit/basics/tappable';
import { CountUpText } from '@/ui_kit/motion/count_up_text';
import { useFirstAppearance } from '@/ui_kit/motion/first_appearance';
import { rise } from '@/ui_kit/motion/rise';
import { EASE_OUT } from '@/ui_kit/theme/easing';
import type { ProviderRankEntry } from '../public_provider';
import { RankAvatar } from './rank_row';

interface Place {
  medal: string;
  pillarHeight: number;
  top: number;
}

/** The first place is in the middle. */
const places: readonly (Place & { index: number })[] = [
  { index: 1, medal: '🥈', pillarHeight: 64, top: 18 },
  { index: 0, medal: '🥇', pillarHeight: 88, top: 0 },
  { index: 2, medal: '🥉', pillarHeight: 50, top: 26 },
];

const RISE_MS = 620;
const STAGGER_MS = 110;

interface RankPodiumProps {
  /** The first three. */
  entries: readonly ProviderRankEntry[];
  onOpen: (entry: ProviderRankEntry) => void;
}

export const RankPodium = ({ entries, onOpen }: RankPodiumProps) => (
  <div
    data-testid="provider-rank-podium"
    className="mx-16 my-6 flex items-end overflow-hidden rounded-16 bg-surface px-10 pt-14 shadow-card"
  >
    {places.map(({ index, ...place }, column) => {
      const entry = entries[index];
      return (
        entry && (
          <RankPodiumColumn
            key={index}
            entry={entry}
            place={place}
            delay={STAGGER_MS * column}
            onTap={() => onOpen(entry)}
          />
        )
      );
    })}
  </div>
);

interface RankPodiumColumnProps {
  entry: ProviderRankEntry;
  place: Place;
  delay: number;
  onTap: () => void;
}

const RankPodiumColumn = observer(({ entry, place, delay, onTap }: RankPodiumColumnProps) => {
  const { rank, displayName, valueText, primaryGameId } = entry;
  const { medal, pillarHeight, top } = place;
  const game = findCatalogueGame(primaryGameId);
  const column = useRise<HTMLButtonElement>(12, delay);
  const pillar = useRise<HTMLSpanElement>(pillarHeight, delay);
  const isFirst = rank === 1;
  return (
    <Tappable
      ref={column}
      onTap={onTap}
      className="flex min-w-0 flex-1 flex-col items-center px-4"
      style={{ paddingTop: top }}
    >
      <span className="text-16">{medal}</span>
      <span className={`mt-6 rounded-full ${isFirst ? 'ring-2 ring-accent' : ''}`}>
        <RankAvatar entry={entry} size={40} />
      </span>
      <span className="mt-6 max-w-full truncate text-12 font-bold">{displayName}</span>
      {game && <span className="max-w-full truncate text-10 text-secondary">{game.name}</span>}
      <span className="mt-6 w-full overflow-hidden" style={{ height: pillarHeight }}>
        <span
          ref={pillar}
          data-testid={`provider-rank-bar-${rank}`}
          className={`flex size-full items-end justify-center rounded-t-10 px-2 pb-6 ${
            isFirst ? 'bg-accent/20' : 'bg-accent/12'
          }`}
        >
          <RankValueText text={valueText} delay={delay} />
        </span>
      </span>
    </Tappable>
  );
});

/** Animates an element rising into place, once. */
function useRise<Rising extends HTMLElement>(from: number, delay: number) {
  const element = useRef<Rising>(null);
  useFirstAppearance(() => rise(element.current, { from, delay, duration: RISE_MS, easing: EASE_OUT }));
  return element;
}

/** Animates the number at the start of the text, with the same number of decimals. */
function RankValueText({ text, delay }: { text: string; delay: number }) {
  const look = 'max-w-full truncate text-13 font-extrabold text-accent tabular-nums';
  const [, figure, unit = ''] = /^\s*(\d+(?:\.\d+)?)(.*)$/.exec(text) ?? [];
  if (!figure) return <span className={look}>{text}</span>;
  const decimals = figure.split('.')[1]?.length ?? 0;
  return (
    <CountUpText
      value={Number(figure)}
      format={(value) => `${value.toFixed(decimals)}${unit}`}
      delay={delay}
      duration={RISE_MS}
      className={look}
    />
  );
}
