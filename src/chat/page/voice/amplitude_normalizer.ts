import { within } from '@/core/values/numbers';

const LOUD = 0.9;
const MOST_GAIN = 6;

/** Gradually amplifies quiet levels, so that the bars move alike with all microphones. */
export class AmplitudeNormalizer {
  private peak = 0;
  private gain = 1;

  next(raw: number): number {
    const level = Number.isFinite(raw) ? within(raw, 0, 1) : 0;
    this.peak = Math.max(level, this.peak * 0.995);
    if (!this.peak) return level;
    this.gain += (within(LOUD / this.peak, 1, MOST_GAIN) - this.gain) * 0.08;
    return within(level * this.gain, 0, 1);
  }
}
