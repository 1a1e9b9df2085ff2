import { configText, configuredOrigins } from '../config/runtime_config';
import { globalCache } from '../storage/cache_store';
import { singleFlight } from '../values/tasks';

/*
 * The backend answers under several origins. The app keeps to one of them and moves on when another
 * is clearly faster, or when the present one cannot be reached.
 */

const STORED_CHOICE = 'network.selected_origin';
const PROBE_TIMEOUT = 3000;
const WORTH_A_MOVE = 300;

let chosen = '';

export function currentOrigin(): string {
  return chosen || requireOrigins()[0]!;
}

/** The origin of the last run, or else the first; whether another one is better shows in the background. */
export function chooseServiceOrigin(): void {
  const origins = requireOrigins();
  const stored = globalCache.readText(STORED_CHOICE);
  chosen = [stored, chosen].find((origin) => origin && origins.includes(origin)) ?? origins[0]!;
  void preferFastOrigin(chosen);
}

/** Moves to whichever origin answers first. When none does, all stays as it is. Many calls may fail at once. */
export const reprobeOrigins = singleFlight(async () => {
  const race = new AbortController();
  const end = setTimeout(() => race.abort(), PROBE_TIMEOUT);
  const winner = await Promise.any(configuredOrigins().map((origin) => probe(origin, race.signal))).catch(
    () => undefined,
  );
  clearTimeout(end);
  race.abort();
  if (winner) adopt(winner.origin);
});

async function preferFastOrigin(start: string): Promise<void> {
  const signal = AbortSignal.timeout(PROBE_TIMEOUT);
  const probes = await Promise.allSettled(requireOrigins().map((origin) => probe(origin, signal)));
  const healthy = probes
    .flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []))
    .sort((one, other) => one.elapsed - other.elapsed);
  const [fastest] = healthy;
  // Somebody who could not get through may have moved meanwhile, and knows better.
  if (!fastest || chosen !== start) return;
  const mine = healthy.find(({ origin }) => origin === start);
  adopt(mine && mine.elapsed - fastest.elapsed < WORTH_A_MOVE ? start : fastest.origin);
}

/** Fails unless the origin says that it is well. */
async function probe(origin: string, signal: AbortSignal): Promise<{ origin: string; elapsed: number }> {
  const start = performance.now();
  const response = await fetch(origin + configText('baseUrlProbePath'), { signal, cache: 'no-store' });
  if (!response.ok) throw new Error(`${origin} answers ${response.status}`);
  return { origin, elapsed: performance.now() - start };
}

function adopt(origin: string) {
  chosen = origin;
  globalCache.keep(STORED_CHOICE, origin);
}

function requireOrigins(): string[] {
  const origins = configuredOrigins();
  if (!origins.length) throw new Error('No service origin configured');
  return origins;
}
