type Report<Answer> = { answer: Answer } | { error: unknown };

/** Runs a single task in a new worker. The worker ends with its answer, or when the signal aborts. */
export async function runTask<Task, Answer>(
  worker: Worker,
  task: Task,
  signal?: AbortSignal,
): Promise<Answer> {
  let stop = () => {};
  try {
    return await new Promise<Answer>((resolve, reject) => {
      stop = () => reject(signal?.reason);
      signal?.addEventListener('abort', stop);
      worker.onerror = (event) => reject(new Error(event.message || 'The worker could not be started'));
      worker.onmessage = ({ data }: MessageEvent<Report<Answer>>) => {
        if ('answer' in data) resolve(data.answer);
        else reject(data.error);
      };
      worker.postMessage(task);
    });
  } finally {
    signal?.removeEventListener('abort', stop);
    worker.terminate();
  }
}

/** The worker's side of `runTask`. */
export function answerTask<Task, Answer>(work: (task: Task) => Promise<Answer>) {
  const report = (message: Report<Answer>) => self.postMessage(message);
  self.onmessage = async ({ data }: MessageEvent<Task>) => {
    try {
      report({ answer: await work(data) });
    } catch (error) {
      report({ error });
    }
  };
}
