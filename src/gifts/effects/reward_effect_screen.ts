import { makeAutoObservable } from 'mobx';
import { mediaCache } from '@/core/storage/media_cache';
import type { LocalFile } from '@/platform/files';
import { pictureSize } from '@/platform/pictures';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import { animationAt, type RewardEffect } from './reward_effect';
import type { SvgaNews } from './svga/svga_worker';

const STILL_MS = 1800;
/** So long an animation may take to arrive. */
const PATIENCE_MS = 6000;
const AFTER_END_MS = 1500;
/** Anybody's file may play here, and nobody can do anything meanwhile. */
const LONGEST_MS = 30_000;

const PICTURES = { namespace: 'gift_png' };

/** One effect while it fills the screen. It closes by itself, whatever becomes of its files. */
export class RewardEffectScreen {
  /** Width through height of what is shown. */
  aspect = 1;
  /** The animation, once it is on the device. */
  file: LocalFile | undefined;
  /** Only the still picture is shown: there is nothing else, or it cannot be played. */
  isStill: boolean;
  private cancelClosing = () => {};
  private hasEnded = false;

  constructor(
    private readonly scope: ScreenScope,
    private readonly effect: RewardEffect,
    /** Called once. */
    private readonly close: () => void,
  ) {
    // The first frame of an animation is empty, so that it cannot stand for the whole.
    this.isStill = !effect.svgaUrl || prefersReducedMotion();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    this.scope.timer(LONGEST_MS, this.end);
    this.closeAfter(PATIENCE_MS);
    if (this.isStill) void this.showPicture();
    else void this.fetchAnimation();
  }

  /** Hears how the animation goes on. */
  follow(news: SvgaNews) {
    if ('ended' in news) return this.end();
    if ('failure' in news) {
      console.debug(`礼物动效无法播放：${this.effect.svgaUrl} ${news.failure}`);
      return void this.showPicture();
    }
    const { width, height, seconds } = news.loaded;
    this.aspect = width / height;
    this.closeAfter(seconds * 1000 + AFTER_END_MS);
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
    this.closeAfter(STILL_MS);
    const { imageUrl: url } = this.effect;
    if (!url) return;
    const measure = async () => pictureSize(await mediaCache.fetchCachedMedia({ url, ...PICTURES }));
    await this.scope.latest('picture', measure, ({ width, height }) => {
      if (width && height) this.aspect = width / height;
    });
  }

  /** Also by a tap. While it fades out its other timers still run. */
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
