import { loadAnew } from '@/ui_kit/navigation';

/** The code that did not come, by what the browser said about it. */
const missing = new Set<string>();

/**
 * Every build gives its files new names, so after an update the server may no longer have those of the running one.
 * Whoever asks again for code that did not come gets the newer app, with the same pages open.
 */
export function watchForNewerBuild() {
  addEventListener('vite:preloadError', async ({ payload: { message } }) => {
    const isAskedAgain = missing.has(message);
    missing.add(message);
    if (isAskedAgain && (await isReplaced().catch(() => false))) loadAnew();
  });
}

/** The server's page names the first script of the build that it serves. */
async function isReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type=module][src]')?.getAttribute('src');
  const answer = await fetch('/', { cache: 'no-store' });
  return answer.ok && !!script && !(await answer.text()).includes(script);
}
