import type { VideoTask } from './video_worker';
import { runTask } from './worker_task';

const run = <Answer = Blob | undefined>(task: VideoTask, signal?: AbortSignal): Promise<Answer> =>
  runTask(new Worker(new URL('./video_worker.ts', import.meta.url), { type: 'module' }), task, signal);

/**
 * The first frame as a JPEG of a quality from 0 to 100. Nothing when this browser cannot show the video;
 * fails for files that are no video.
 */
export const videoCover = (file: Blob, maxSide: number, quality: number, signal?: AbortSignal) =>
  run({ kind: 'cover', file, maxSide, quality }, signal);

/**
 * An MP4 with H.264 video whose shorter side has at most `shortSide` pixels, the sound included. Nothing
 * when this browser cannot make one; fails for files that are no video.
 */
export const toH264 = (file: Blob, shortSide: number, signal?: AbortSignal) =>
  run({ kind: 'h264', file, shortSide }, signal);

/** The beginning of a video that is longer than that, cut without a new encoding; nothing for a shorter one. */
export const firstSeconds = (file: Blob, seconds: number) => run({ kind: 'start', file, seconds });

/** In seconds. Fails for files that are no video. */
export const videoDuration = (file: Blob) => run<number>({ kind: 'duration', file });
