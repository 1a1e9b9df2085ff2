import { within } from '@/core/values/numbers';

const SAMPLE_MS = 80;
const GLIDE_MS = 70;

const levelOf = (value: number) => (Number.isFinite(value) ? within(value, 0, 1) : 0);

/** The animated bars of a level meter. New levels enter at the end, and each bar moves smoothly to its level. */
export class LevelMotion {
  /** One height per bar, from 0 to 1. */
  readonly shown: number[];
  private readonly samples: number[];
  private sinceSample = 0;

  constructor(bars: number, level = 0) {
    this.samples = Array(bars).fill(levelOf(level));
    this.shown = [...this.samples];
  }

  /** Advances the animation by the duration of one frame in milliseconds. */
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

/** In silence the bars form a low arch, so that the meter stays visible. */
export const arch = (bar: number, bars: number) =>
  0.16 * (bars > 3 ? Math.sin(((bar + 0.5) / bars) * Math.PI) : 1);
