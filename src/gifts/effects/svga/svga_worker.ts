import { MovieCache, type ReadyMovie } from './movie_cache';
import type { Pencil } from './painter';

export interface SvgaTask {
  file: Blob;
  /** Identifies the content of the file. */
  key: string;
  canvas: OffscreenCanvas;
  /** The maximum size of the movie in CSS pixels. */
  room: { width: number; height: number };
}

/** The messages to the page: `loaded` before the first frame, then `ended` or `failure`. */
export type SvgaNews =
  { loaded: { width: number; height: number; seconds: number } } | { ended: true } | { failure: string };

const MAX_PIXEL_RATIO = 2;
/** The frame rate is measured over this many frames. */
const MEASURED_FRAMES = 6;
/** A longer gap between two frames means that the page is hidden, and pauses the movie. */
const MAX_FRAME_GAP_MS = 500;

const movies = new MovieCache();
const tell = (news: SvgaNews) => self.postMessage(news);

self.onmessage = async ({ data: { file, key, canvas, room } }: MessageEvent<SvgaTask>) => {
  try {
    const movie = await movies.get(key, file);
    const { width, height, fps, frameCount } = movie;
    tell({ loaded: { width, height, seconds: frameCount / fps } });
    await play(movie, new Stage(canvas, movie, Math.min(room.width / width, room.height / height)));
    tell({ ended: true });
  } catch (error) {
    const { message, cause } = error as Error;
    tell({ failure: cause ? `${message}: ${cause}` : message });
  }
};

/** Chooses frames by the elapsed time. A slow device skips frames, but the movie ends on time. */
function play({ fps, frameCount, painter }: ReadyMovie, stage: Stage): Promise<void> {
  let time = 0;
  let before: number | undefined;
  let shown = -1;
  return new Promise((resolve, reject) => {
    const step = (now: number) => {
      time += Math.min(now - (before ?? now), MAX_FRAME_GAP_MS);
      before = now;
      const index = Math.floor((time * fps) / 1000);
      if (index >= frameCount) return resolve();
      try {
        if (index !== shown) {
          stage.keepPace(now);
          painter.paint(stage.pencil, stage.layers, index);
        }
      } catch (error) {
        return reject(error);
      }
      shown = index;
      requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  });
}

const contextOf = (canvas: OffscreenCanvas) => canvas.getContext('2d')!;

/** The visible canvas. Lowers its resolution if the device draws too slowly. */
class Stage {
  readonly pencil: Pencil;
  readonly layers = [contextOf(new OffscreenCanvas(1, 1)), contextOf(new OffscreenCanvas(1, 1))] as const;
  private sharpness = MAX_PIXEL_RATIO;
  private drawn = 0;
  private timedAt = 0;

  constructor(
    canvas: OffscreenCanvas,
    private readonly movie: ReadyMovie,
    /** CSS pixels per unit of the movie. */
    private readonly scale: number,
  ) {
    this.pencil = contextOf(canvas);
    this.resize();
  }

  /** Lowers the resolution if frames are late. Must be called before drawing, because resizing clears the canvas. */
  keepPace(now: number) {
    if (this.drawn++ % MEASURED_FRAMES) return;
    const wanted = (1000 / Math.min(60, this.movie.fps)) * 1.25;
    const isLate = this.timedAt > 0 && (now - this.timedAt) / MEASURED_FRAMES > wanted;
    this.timedAt = now;
    if (!isLate || this.sharpness <= 1) return;
    this.sharpness -= 0.5;
    this.resize();
  }

  private resize() {
    for (const { canvas } of [this.pencil, ...this.layers]) {
      canvas.width = Math.max(1, Math.round(this.movie.width * this.scale * this.sharpness));
      canvas.height = Math.max(1, Math.round(this.movie.height * this.scale * this.sharpness));
    }
  }
}
