import type { Socket } from 'node:net';
import { worldPart } from './world';

interface PlannedRefusal {
  path: string;
  code: number;
  msg: string;
  status: number;
  left: number;
}

/** Simulated faults of the network and the backend, set through the controls. */
class Faults {
  readonly connections = new Set<Socket>();
  private readonly delays = new Map<string, number>();
  private refusals: PlannedRefusal[] = [];

  /** The delay of requests to a host in milliseconds, infinite if the host is stopped. */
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
