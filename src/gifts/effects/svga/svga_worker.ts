import { MovieCache, type ReadyMovie } from './movie_cache';
import type { Pencil } from './painter';

/** An effect to play once. */
export interface SvgaTask {
  file: Blob;
  /** Names the content of the file. */
  key: string;
  canvas: OffscreenCanvas;
  /** The room that the movie fits into, in CSS pixels. */
  room: { width: number; height: number };
}

/** What the page hears of it: first what is about to play, at last that it has ended. */
export type SvgaNews =
  { loaded: { width: number; height: number; seconds: number } } | { ended: true } | { failure: string };

const SHARPEST = 2;
/** Drawn frames between two looks at how late they come. */
const FRAMES_TIMED = 6;
/** Longer than this between two frames means that nobody sees them, and then the movie rests. */
const LONGEST_STEP_MS = 500;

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

/** Chooses the frames by the clock: where drawing is slow some are left out, and the end comes in time. */
function play({ fps, frameCount, painter }: ReadyMovie, stage: Stage): Promise<void> {
  let time = 0;
  let before: number | undefined;
  let shown = -1;
  return new Promise((resolve, reject) => {
    const step = (now: number) => {
      time += Math.min(now - (before ?? now), LONGEST_STEP_MS);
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

const pencilOf = (canvas: OffscreenCanvas) => canvas.getContext('2d')!;

/** The canvas on the page, as sharp as this phone can draw in time. */
class Stage {
  readonly pencil: Pencil;
  readonly layers = [pencilOf(new OffscreenCanvas(1, 1)), pencilOf(new OffscreenCanvas(1, 1))] as const;
  private sharpness = SHARPEST;
  private drawn = 0;
  private timedAt = 0;

  constructor(
    canvas: OffscreenCanvas,
    private readonly movie: ReadyMovie,
    /** CSS pixels for each unit of the movie. */
    private readonly scale: number,
  ) {
    this.pencil = pencilOf(canvas);
    this.resize();
  }

  /** To be asked before a frame is drawn, because another size empties the canvas. */
  keepPace(now: number) {
    if (this.drawn++ % FRAMES_TIMED) return;
    const wanted = (1000 / Math.min(60, this.movie.fps)) * 1.25;
    const isLate = this.timedAt > 0 && (now - this.timedAt) / FRAMES_TIMED > wanted;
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
