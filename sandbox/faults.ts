import type { Socket } from 'node:net';
import { worldPart } from './world';

export interface PlannedRefusal {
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
  /** Which calls have been made since each was to be refused the first time. */
  private made: Set<string> | undefined;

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

  refuseFirstCalls() {
    this.made = new Set();
  }

  takeRefusal(path: string): PlannedRefusal | undefined {
    if (this.made && /^\/(app|chat)\//.test(path) && !this.made.has(path)) {
      this.made.add(path);
      return { path, code: 500, msg: '', status: 200, left: 0 };
    }
    const refusal = this.refusals.find((planned) => planned.path === path && planned.left > 0);
    if (refusal) refusal.left -= 1;
    return refusal;
  }
}

export const faultsIn = worldPart(() => new Faults());
