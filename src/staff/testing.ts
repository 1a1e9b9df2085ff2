import { session } from '@/core/session/session';
import { stack } from '@/ui_kit/navigation/stack';

/**
 * For tests: agrees to every question of the app until the work is done, and leaves the pages that it opens. `before`
 * runs before each answer.
 */
export async function answerUntil(work: Promise<unknown>, before: () => unknown) {
  let isOver = false;
  void work.finally(() => {
    isOver = true;
  });
  while (!isOver) {
    const { top } = stack;
    if (top?.page.kind === 'dialog') {
      await before();
      const { title = '', hint, draft } = top.params as { title?: string; hint?: string; draft?: object };
      const answer = hint ? '理由' : title.startsWith('支付') ? '135790' : true;
      top.close(draft && !hint ? { rating: 3, comment: '' } : answer);
    } else if (stack.open.length > 1) top?.close();
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
}

/**
 * For tests: adds the request id of each change that the backend accepts from the app, and can lose the first answer.
 * Returns a function that stops it.
 */
export function watchChanges(accepted: Set<string>, losesAnswer: boolean): () => void {
  const send = globalThis.fetch;
  let isLosing = losesAnswer;
  globalThis.fetch = async (url, init) => {
    const response = await send(url, init);
    const isOwn = new Headers(init?.headers).get('Authorization') === `Bearer ${session.accessToken}`;
    if (!init?.body || !isOwn) return response;
    const { requestId } = JSON.parse(String(init.body));
    if ((await response.clone().json()).code === 200) accepted.add(requestId);
    if (!isLosing) return response;
    isLosing = false;
    throw new TypeError('Failed to fetch');
  };
  return () => {
    globalThis.fetch = send;
  };
}
