import { guarded } from './guard';

/**
 * Everything one running sandbox knows. Features keep their own piece of it with `worldPart`, so a fresh
 * world is empty until somebody asks, and several can live side by side in one process.
 */
export class World {
  private clockShift = 0;
  /** Work out what has become due. They run before the backend answers a request. */
  readonly chores: (() => void)[] = [];
  private lastId = 1901120586340007000n;

  /** `origin` is where the pictures are served, such as http://localhost:5173. */
  constructor(readonly origin: string) {}

  /** The backend's clock in milliseconds. What time brings about is worked out when somebody asks. */
  now(): number {
    return Date.now() + this.clockShift;
  }

  moveClock(ms: number) {
    this.clockShift += ms;
  }

  doChores() {
    for (const chore of this.chores) void guarded(chore);
  }

  /** Ids follow one another, so that an app which rounds them mixes up neighbours at once. */
  newId(): string {
    this.lastId += 1n;
    return String(this.lastId);
  }

  /** The address of a file in `sandbox/world/`, such as "avatars/nanzhi.webp". */
  picture(file: string): string {
    return `${this.origin}/world/${file}`;
  }
}

/** A feature's piece of a world. */
export interface WorldPart<T> {
  (world: World): T;
  /** Fills in what happened before the world began; `past.ts` says with what. */
  past?: (world: World, part: T) => void;
}

/** Makes the piece when it is first asked for: `const ordersIn = worldPart(() => new Map<string, Order>())`. */
export function worldPart<T extends object>(make: (world: World) => T): WorldPart<T> {
  const parts = new WeakMap<World, T>();
  const partOf: WorldPart<T> = (world) => {
    const known = parts.get(world);
    if (known) return known;
    const part = make(world);
    // Whoever is asked while the past is made up may ask back for what is there already.
    parts.set(world, part);
    partOf.past?.(world, part);
    return part;
  };
  return partOf;
}

/** A time as the backend writes it: "2026-03-05 09:07:00", always in China's time. */
export function timeText(ms: number): string {
  return new Date(ms + 8 * 3600_000).toISOString().slice(0, 19).replace('T', ' ');
}

/** The day of it: "2026-03-05". */
export const dayText = (ms: number) => timeText(ms).slice(0, 10);
