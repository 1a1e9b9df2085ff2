import { configText, configuredOrigins } from '../config/runtime_config';
import { globalCache } from '../storage/cache_store';
import { singleFlight, withTimeout } from '../values/tasks';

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
  if (winner) adopt(winner);
});

async function preferFastOrigin(start: string): Promise<void> {
  const signal = AbortSignal.timeout(PROBE_TIMEOUT);
  const probes = new Map(requireOrigins().map((origin) => [origin, probe(origin, signal)]));
  const fastest = await Promise.any(probes.values()).catch(() => undefined);
  // The present one may take a little longer, but nobody waits for one that hangs.
  const staysGood = withTimeout(probes.get(start)!, WORTH_A_MOVE).catch(() => undefined);
  const best = (await staysGood) ?? fastest;
  // Somebody who could not get through may have moved meanwhile, and knows better.
  if (best && chosen === start) adopt(best);
}

/** Gives the origin; fails unless it says that it is well. */
async function probe(origin: string, signal: AbortSignal): Promise<string> {
  const response = await fetch(origin + configText('baseUrlProbePath'), { signal, cache: 'no-store' });
  if (!response.ok) throw new Error(`${origin} answers ${response.status}`);
  return origin;
}

const waiting = new Set<(hasMoved: true) => void>();

/** For who waits for an answer: tells when the app moves to another origin, until he forgets about it. */
export function nextMove() {
  let tell = (_hasMoved: true) => {};
  const happened = new Promise<true>((resolve) => {
    tell = resolve;
  });
  waiting.add(tell);
  return { happened, forget: () => waiting.delete(tell) };
}

function adopt(origin: string) {
  const isMove = origin !== currentOrigin();
  chosen = origin;
  globalCache.keep(STORED_CHOICE, origin);
  if (isMove) for (const tell of waiting) tell(true);
}

function requireOrigins(): string[] {
  const origins = configuredOrigins();
  if (!origins.length) throw new Error('No service origin configured');
  return origins;
}
