import { reaction } from 'mobx';
import { globalCache } from '@/core/storage/cache_store';
import { readInt } from '@/core/values/readers';
import { keyboard } from '@/platform/keyboard';

const KEY = 'chat.keyboard.panelHeight';
const NINETY_DAYS = 90 * 86_400_000;
/** A lower one is only the toolbar of a keyboard. */
const LEAST = 200;
/** The share of the screen for panels if there is no keyboard. */
const SHARE = 0.42;
/** Lower in landscape, to leave some height for the messages. */
const LYING_SHARE = 0.34;

/** Remembers the height of the keyboard on this device, so that panels get the same height. */
class KeyboardHeightTracker {
  /** 0 until a keyboard has appeared since the start. */
  private latest = 0;
  private stored: number | undefined;

  constructor() {
    reaction(
      () => keyboard.height,
      (height) => height >= LEAST && this.take(height),
      { fireImmediately: true },
    );
  }

  /** False in desktop browsers. */
  get hasKeyboard() {
    return this.known > 0;
  }

  /** Limited in landscape, because the height of a portrait keyboard would fill the screen. */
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

  /** The greatest stored height. */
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
