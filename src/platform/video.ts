import type { VideoTask } from './video_worker';
import { runTask } from './worker_task';

const run = <Answer = Blob | undefined>(task: VideoTask, signal?: AbortSignal): Promise<Answer> =>
  runTask(new Worker(new URL('./video_worker.ts', import.meta.url), { type: 'module' }), task, signal);

/**
 * The first frame as a JPEG with a quality from 0 to 100. Undefined if this browser cannot decode the video;
 * throws if the file is not a video.
 */
export const videoCover = (file: Blob, maxSide: number, quality: number, signal?: AbortSignal) =>
  run({ kind: 'cover', file, maxSide, quality }, signal);

/**
 * Converts to MP4 with H.264 and sound, whose shorter side has at most `shortSide` pixels. Undefined if this
 * browser cannot encode it; throws if the file is not a video.
 */
export const toH264 = (file: Blob, shortSide: number, signal?: AbortSignal) =>
  run({ kind: 'h264', file, shortSide }, signal);

/** Cuts a video to its first seconds without encoding it again. Undefined if it is not longer. */
export const firstSeconds = (file: Blob, seconds: number) => run({ kind: 'start', file, seconds });

/** In seconds. Throws if the file is not a video. */
export const videoDuration = (file: Blob) => run<number>({ kind: 'duration', file });
