import type { Socket } from 'node:net';
import { worldPart } from './world';

interface PlannedRefusal {
  path: string;
  code: number;
  msg: string;
  status: number;
  left: number;
}

/** Bad days on order: what the control path arranges and the server then lets happen. */
class Faults {
  readonly connections = new Set<Socket>();
  private readonly delays = new Map<string, number>();
  private refusals: PlannedRefusal[] = [];

  /** How long a host keeps its callers waiting; for a stopped one that is for ever. */
  delayOf(host: string): number {
    return this.delays.get(host) ?? 0;
  }

  delay(host: string, ms: number) {
    this.delays.set(host, ms);
  }

  planRefusal(refusal: PlannedRefusal) {
    this.refusals.push(refusal);
  }

  takeRefusal(path: string): PlannedRefusal | undefined {
    const refusal = this.refusals.find((planned) => planned.path === path && planned.left > 0);
    if (refusal) refusal.left -= 1;
    return refusal;
  }
}

export const faultsIn = worldPart(() => new Faults());
