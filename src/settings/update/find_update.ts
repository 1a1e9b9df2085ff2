import { getAppInfo } from '@/platform/device';
import { fetchUpdateInfo, isBlocking, isSnoozed, type UpdateCheckResult } from './update_check';

/** For a check that the user started: shows the result in any case, unless they have left the page. */
export async function checkForUpdate(isShown: () => boolean): Promise<UpdateCheckResult> {
  const result = await fetchUpdateInfo();
  const answer = await prepareAnswer(result);
  if (isShown()) await answer();
  return result;
}

/** Loads the code of the prompt and returns a function that shows it. */
async function prepareAnswer(result: UpdateCheckResult): Promise<() => Promise<unknown>> {
  const [prompts, app] = await Promise.all([import('./update_prompt'), getAppInfo()]);
  return () => (result.hasUpdate ? prompts.showUpdatePrompt({ app, result }) : prompts.showUpToDate(app));
}

/** For automatic checks: returns a forced update always, and any other at most once a day. */
export async function findNewUpdate() {
  const result = await fetchUpdateInfo();
  if (!result.hasUpdate || (!result.forceUpdate && isSnoozed(result))) return undefined;
  return { isBlocking: isBlocking(result), show: await prepareAnswer(result) };
}
