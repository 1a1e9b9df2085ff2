import { reaction } from 'mobx';
import { globalCache } from '@/core/storage/cache_store';
import { readInt } from '@/core/values/readers';
import { keyboard } from '@/platform/keyboard';

const KEY = 'chat.keyboard.panelHeight';
const NINETY_DAYS = 90 * 86_400_000;
/** Below that it is a bar of the keyboard, not the keyboard. */
const LEAST = 200;
/** What a panel takes of a screen without a keyboard. */
const SHARE = 0.42;
/** In the landscape the header and the input leave little else for the messages. */
const LYING_SHARE = 0.34;

/** Knows how high the keyboard opens on this device, so that a panel can take its place and nothing moves. */
class KeyboardHeightTracker {
  /** 0 until a keyboard was seen in this run. */
  private latest = 0;
  private stored: number | undefined;

  constructor() {
    reaction(
      () => keyboard.height,
      (height) => height >= LEAST && this.take(height),
      { fireImmediately: true },
    );
  }

  /** False in a browser on a desk, where nobody waits for a keyboard. */
  get hasKeyboard() {
    return this.known > 0;
  }

  /** A keyboard that was seen upright would leave no room in the landscape. */
  get panelHeight(): number {
    const height = this.known || Math.max(LEAST, Math.round(innerHeight * SHARE));
    const isLying = screen.orientation?.type.startsWith('landscape');
    return isLying
      ? Math.min(height, Math.round(Math.min(screen.width, screen.height) * LYING_SHARE))
      : height;
  }

  private get known(): number {
    return this.latest || this.remembered;
  }

  /** The highest one of all runs. */
  private get remembered(): number {
    if (this.stored === undefined) {
      const stored = readInt(globalCache.read(KEY), 0);
      this.stored = stored >= LEAST ? stored : 0;
    }
    return this.stored;
  }

  private take(height: number) {
    this.latest = height;
    if (height <= this.remembered) return;
    this.stored = height;
    globalCache.keep(KEY, height, NINETY_DAYS);
  }
}

export const keyboardHeight = new KeyboardHeightTracker();
