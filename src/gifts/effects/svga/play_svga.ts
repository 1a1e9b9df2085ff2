import { reaction } from 'mobx';
import { lifecycle } from '@/platform/lifecycle';
import type { SvgaNews, SvgaTask } from './svga_worker';

/** Reads and draws away from the page, and remembers what it has played. One effect plays at a time. */
let worker: Worker | undefined;
let isPlaying = false;

function drop() {
  worker?.terminate();
  worker = undefined;
}

// In the background it would only hold memory.
reaction(
  () => lifecycle.state,
  (state) => state !== 'resumed' && !isPlaying && drop(),
);

/** Plays an effect once on a canvas of the page. Gives what ends it early. */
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
    // Whatever keeps it busy, the next effect does not wait for it.
    if (isPlaying) drop();
    isPlaying = false;
  };
}
