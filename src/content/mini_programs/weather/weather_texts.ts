import type { WeatherDay } from './weather_snapshot';

export const formatHighLow = (high: string, low: string) =>
  high || low ? `${high || '—'} / ${low || '—'}` : '—';

/** Adds a degree sign to a bare number. */
export function withDegreeSign(text: string): string {
  const trimmed = text.trim();
  return trimmed && Number.isFinite(Number(trimmed)) ? `${trimmed}°` : trimmed;
}

export function formatDayTemperature({ high, low }: WeatherDay): string {
  if (!high && !low) return '—';
  const [most, least] = [withDegreeSign(high), withDegreeSign(low)];
  return least && least !== most ? `${most}/${least}` : most;
}

/** Returns the first number in a text such as "最高 25℃". */
export const leadingNumber = (text: string) => Number(/-?\d+(?:\.\d+)?/.exec(text)?.[0] ?? 0);

const BAD = ['极不宜', '不宜', '极差', '较差', '弱', '少'];
const GOOD = ['极适宜', '较适宜', '适宜', '强', '多', '高'];

/** The number of filled bars, out of three. */
export function indexRating(text: string): 1 | 2 | 3 {
  const says = (words: string[]) => words.some((word) => text.includes(word));
  if (says(BAD)) return 1;
  return says(GOOD) ? 3 : 2;
}
