import { loadAnew } from '@/ui_kit/navigation';

/** The browser's error messages for code that failed to load. */
const missing = new Set<string>();

/**
 * Reloads the app, with the same pages open, when code fails to load twice because the server has a newer build. Each
 * build names its files anew, so the old ones may be gone.
 */
export function watchForNewerBuild() {
  addEventListener('vite:preloadError', async ({ payload: { message } }) => {
    const isAskedAgain = missing.has(message);
    missing.add(message);
    if (isAskedAgain && (await isReplaced().catch(() => false))) loadAnew();
  });
}

/** Compares the first script of the server's page with that of this one. */
async function isReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type=module][src]')?.getAttribute('src');
  const answer = await fetch('/', { cache: 'no-store' });
  return answer.ok && !!script && !(await answer.text()).includes(script);
}
