import { Refusal } from './routes';

/** Runs work that no request waits for. An error is logged and does not end the server. */
export async function guarded(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(error);
  }
}

/** Repeats the work, but does not keep the process alive for it. */
export const every = (ms: number, work: () => void) => setInterval(() => guarded(work), ms).unref();
