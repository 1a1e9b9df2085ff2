import { reaction } from 'mobx';
import { lifecycle } from '@/platform/lifecycle';
import type { SvgaNews, SvgaTask } from './svga_worker';

/** Parses and draws off the main thread, and caches the movies. Plays one effect at a time. */
let worker: Worker | undefined;
let isPlaying = false;

function drop() {
  worker?.terminate();
  worker = undefined;
}

// Frees the memory in the background.
reaction(
  () => lifecycle.state,
  (state) => state !== 'resumed' && !isPlaying && drop(),
);

/** Plays an effect once on a canvas. Returns a function that stops it. */
export function playSvga(
  task: Omit<SvgaTask, 'canvas'> & { canvas: HTMLCanvasElement },
  onNews: (news: SvgaNews) => void,
): () => void {
  isPlaying = true;
  worker ??= new Worker(new URL('./svga_worker.ts', import.meta.url), { type: 'module' });
  const end = (news: SvgaNews) => {
    isPlaying = false;
    onNews(news);
  };
  worker.onerror = ({ message }) => {
    drop();
    end({ failure: message });
  };
  worker.onmessage = ({ data }: MessageEvent<SvgaNews>) => ('loaded' in data ? onNews(data) : end(data));
  const canvas = task.canvas.transferControlToOffscreen();
  worker.postMessage({ ...task, canvas } satisfies SvgaTask, [canvas]);
  return () => {
    // Terminates the worker, so that a slow effect does not delay the next one.
    if (isPlaying) drop();
    isPlaying = false;
  };
}
