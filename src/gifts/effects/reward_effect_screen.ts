import { makeAutoObservable } from 'mobx';
import { mediaCache } from '@/core/storage/media_cache';
import type { LocalFile } from '@/platform/files';
import { pictureSize } from '@/platform/pictures';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import { animationAt, type RewardEffect } from './reward_effect';
import type { SvgaNews } from './svga/svga_worker';

const PICTURE_DURATION_MS = 1800;
/** The time limit for downloading an animation. */
const DOWNLOAD_TIMEOUT_MS = 6000;
const END_TOLERANCE_MS = 1500;
/** Anyone can send a file, and the effect blocks the whole screen. */
const MAX_DURATION_MS = 30_000;

const PICTURES = { namespace: 'gift_png' };

/** An effect on screen. It closes by itself, even if its files fail to load. */
export class RewardEffectScreen {
  /** Width divided by height. */
  aspect = 1;
  /** Undefined until downloaded. */
  file: LocalFile | undefined;
  /** Shows only the picture, because there is no animation or it cannot play. */
  isStill: boolean;
  private cancelClosing = () => {};
  private hasEnded = false;

  constructor(
    private readonly scope: ScreenScope,
    private readonly effect: RewardEffect,
    /** Called only once. */
    private readonly close: () => void,
  ) {
    // The first frame of an animation is empty, so reduced motion shows the picture instead.
    this.isStill = !effect.svgaUrl || prefersReducedMotion();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    this.scope.timer(MAX_DURATION_MS, this.end);
    this.closeAfter(DOWNLOAD_TIMEOUT_MS);
    if (this.isStill) void this.showPicture();
    else void this.fetchAnimation();
  }

  /** Handles the events of the animation. */
  follow(news: SvgaNews) {
    if ('ended' in news) return this.end();
    if ('failure' in news) {
      console.debug(`礼物动效无法播放：${this.effect.svgaUrl} ${news.failure}`);
      return void this.showPicture();
    }
    const { width, height, seconds } = news.loaded;
    this.aspect = width / height;
    this.closeAfter(seconds * 1000 + END_TOLERANCE_MS);
  }

  private async fetchAnimation() {
    const fetch = () => mediaCache.fetchCachedMedia(animationAt(this.effect.svgaUrl));
    const isThere = await this.scope.latest('file', fetch, (file) => {
      this.file = file;
    });
    if (!isThere) await this.showPicture();
  }

  private async showPicture() {
    this.isStill = true;
    this.closeAfter(PICTURE_DURATION_MS);
    const { imageUrl: url } = this.effect;
    if (!url) return;
    const measure = async () => pictureSize(await mediaCache.fetchCachedMedia({ url, ...PICTURES }));
    await this.scope.latest('picture', measure, ({ width, height }) => {
      if (width && height) this.aspect = width / height;
    });
  }

  /** Also called by a tap. During the fade-out the timers may call it again. */
  end() {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.close();
  }

  private closeAfter(ms: number) {
    this.cancelClosing();
    this.cancelClosing = this.scope.timer(ms, this.end);
  }
}
