import { within } from '@/core/values/numbers';

const SAMPLE_MS = 80;
const GLIDE_MS = 70;

const levelOf = (value: number) => (Number.isFinite(value) ? within(value, 0, 1) : 0);

/** Where the bars of a level meter stand: the newest level enters at the end, and each bar glides to its own. */
export class LevelMotion {
  /** One for each bar, from 0 to 1. */
  readonly shown: number[];
  private readonly samples: number[];
  private sinceSample = 0;

  constructor(bars: number, level = 0) {
    this.samples = Array(bars).fill(levelOf(level));
    this.shown = [...this.samples];
  }

  /** Moves on by the milliseconds of one frame. */
  step(ms: number, level: number) {
    this.sinceSample += ms;
    if (this.sinceSample >= SAMPLE_MS) {
      this.sinceSample = 0;
      this.samples.push(levelOf(level));
      this.samples.shift();
    }
    const share = 1 - Math.exp(-ms / GLIDE_MS);
    this.samples.forEach((sample, bar) => {
      this.shown[bar]! += (sample - this.shown[bar]!) * share;
    });
  }
}

/** A silent meter shows a low arch, so that it is seen to be there. */
export const arch = (bar: number, bars: number) =>
  0.16 * (bars > 3 ? Math.sin(((bar + 0.5) / bars) * Math.PI) : 1);
