import type { WeatherDay } from './weather_snapshot';
import { leadingNumber } from './weather_texts';

const HEIGHT = 48;
const MARGIN = 0.16 * HEIGHT;

const HIGH = '#f99b0c';
const LOW = '#4fa7ff';

interface Point {
  /** In percent of the width. */
  x: number;
  y: number;
}

/** Draws a curve that is horizontal at each point. */
const smoothLine = (points: readonly Point[]) =>
  points
    .map(({ x, y }, index) => {
      const before = points[index - 1];
      if (!before) return `M${x} ${y}`;
      const middle = (before.x + x) / 2;
      return `C${middle} ${before.y} ${middle} ${y} ${x} ${y}`;
    })
    .join('');

/** The highs and lows of the days above, each centred below its column. */
export function TrendChart({ days }: { days: readonly WeatherDay[] }) {
  const highs = days.map(({ high }) => leadingNumber(high));
  const lows = days.map(({ low }) => leadingNumber(low));
  const bottom = Math.min(...lows) - 2;
  const range = Math.max(1, Math.max(...highs) + 2 - bottom);
  const place = (value: number, index: number): Point => ({
    x: ((index + 0.5) * 100) / days.length,
    y: MARGIN + (1 - (value - bottom) / range) * (HEIGHT - 2 * MARGIN),
  });
  const top = highs.map(place);
  const foot = lows.map(place);
  const dot = ({ x, y }: Point, radius: number) => (
    <g key={x}>
      <circle cx={`${x}%`} cy={y} r={radius} fill={HIGH} />
      <circle cx={`${x}%`} cy={y} r={0.45 * radius} fill="white" />
    </g>
  );
  return (
    <svg
      height={HEIGHT}
      className="mt-10 w-full"
      fill="none"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
    >
      {days.length === 1 ? (
        dot({ x: 50, y: HEIGHT / 2 }, 2.6)
      ) : (
        <>
          {/* The chart stretches to the width of the card, but the strokes keep their width. */}
          <svg viewBox={`0 0 100 ${HEIGHT}`} preserveAspectRatio="none" aria-hidden>
            <path d={smoothLine(top)} stroke={HIGH} strokeWidth={2.2} vectorEffect="non-scaling-stroke" />
            <path d={smoothLine(foot)} stroke={LOW} strokeWidth={1.6} vectorEffect="non-scaling-stroke" />
          </svg>
          {top.map((point) => dot(point, 2.8))}
          {foot.map(({ x, y }) => (
            <circle key={x} cx={`${x}%`} cy={y} r={2.2} stroke={LOW} strokeWidth={1.4} />
          ))}
        </>
      )}
    </svg>
  );
}
