import type { CSSProperties, ReactNode } from 'react';
import { normalizePremiumLevel, premiumLevelPalette } from './premium_levels';
import './chips.css';

/** The sparkles' positions around the badge, and their offsets in the cycle. */
const sparkles = [
  { phase: 0, place: '-top-8 -left-12' },
  { phase: 7 / 36, place: '-top-10 -right-10' },
  { phase: 14 / 36, place: '-bottom-10 left-8' },
  { phase: 20 / 36, place: '-right-8 -bottom-13' },
  { phase: 26 / 36, place: 'top-10 -right-22' },
];

const SPARKLE_MS = 1800;
const glowMs = { S: 2400, A: 2600, B: 2500 };

interface ShowcaseFrameProps {
  level: string;
  animate: boolean;
  children: ReactNode;
}

/** A pulsing glow under a premium account number, with sparkles around it. */
export function ShowcaseFrame({ level, animate, children }: ShowcaseFrameProps) {
  const style = {
    '--glow': premiumLevelPalette(level).glows[0].color,
    '--glow-period': `${glowMs[normalizePremiumLevel(level)]}ms`,
  } as CSSProperties;
  return (
    <span className={`relative isolate inline-flex max-w-full ${animate ? 'is-alive' : ''}`} style={style}>
      <span className="showcase-glow absolute inset-0 -z-1 rounded-full" />
      {children}
      {sparkles.map(({ phase, place }) => (
        <span
          key={place}
          className={`showcase-sparkle pointer-events-none absolute size-5 rounded-full ${place}`}
          style={{ animationDelay: `${-phase * SPARKLE_MS}ms` }}
        />
      ))}
    </span>
  );
}
