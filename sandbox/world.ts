import { guarded } from './guard';

/**
 * The state of one running sandbox. Each feature adds its own part with `worldPart`. Several worlds can exist in one
 * process.
 */
export class World {
  private clockShift = 0;
  /** Run before each request to process events that are due. */
  readonly chores: (() => void)[] = [];
  private lastId = 1901120586340007000n;

  /** `origin` is where the pictures are served, such as http://localhost:5173. */
  constructor(readonly origin: string) {}

  /** The backend's clock in milliseconds. */
  now(): number {
    return Date.now() + this.clockShift;
  }

  moveClock(ms: number) {
    this.clockShift += ms;
  }

  doChores() {
    for (const chore of this.chores) void guarded(chore);
  }

  /** Ids are consecutive, so that records get mixed up if the app rounds them. */
  newId(): string {
    this.lastId += 1n;
    return String(this.lastId);
  }

  /** The address of a file in `sandbox/world/`, such as "avatars/nanzhi.webp". */
  picture(file: string): string {
    return `${this.origin}/world/${file}`;
  }
}

/** The part of a world that belongs to one feature. */
export interface WorldPart<T> {
  (world: World): T;
  /** Adds seed data; see `past.ts`. */
  past?: (world: World, part: T) => void;
}

/** Creates the part on first use: `const ordersIn = worldPart(() => new Map<string, Order>())`. */
export function worldPart<T extends object>(make: (world: World) => T): WorldPart<T> {
  const parts = new WeakMap<World, T>();
  const partOf: WorldPart<T> = (world) => {
    const known = parts.get(world);
    if (known) return known;
    const part = make(world);
    // Seeding may read the part that is being seeded.
    parts.set(world, part);
    partOf.past?.(world, part);
    return part;
  };
  return partOf;
}

/** Formats a time as the backend does: "2026-03-05 09:07:00", in China's time zone. */
export function timeText(ms: number): string {
  return new Date(ms + 8 * 3600_000).toISOString().slice(0, 19).replace('T', ' ');
}

/** Only the day: "2026-03-05". */
export const dayText = (ms: number) => timeText(ms).slice(0, 10);
