import { loadAnew } from '@/ui_kit/navigation';

/** The error messages of failed imports. Each names its file. */
const failed = new Set<string>();

/**
 * Reloads the app, keeping its pages open, if code fails to load twice because the server has a newer build.
 * File names change with each build, so old files may be gone.
 */
export function watchForNewerBuild() {
  addEventListener('vite:preloadError', async ({ payload: { message } }) => {
    const hasFailedBefore = failed.has(message);
    failed.add(message);
    if (hasFailedBefore && (await isReplaced().catch(() => false))) loadAnew();
  });
}

/** Checks whether the server's HTML still contains this build's first script. */
async function isReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type=module][src]')?.getAttribute('src');
  const answer = await fetch('/', { cache: 'no-store' });
  return answer.ok && !!script && !(await answer.text()).includes(script);
}
