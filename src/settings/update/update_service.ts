import { getAppInfo } from '@/platform/device';
import { fetchUpdateInfo, isBlocking, isResting, type UpdateCheckResult } from './update_check';

/** The user asked, and hears the answer whatever it is, if he is still there. */
export async function checkForUpdate(isShown: () => boolean): Promise<UpdateCheckResult> {
  const result = await fetchUpdateInfo();
  const answer = await prepareAnswer(result);
  if (isShown()) await answer();
  return result;
}

/** Gives what tells the user about the newest version, once its code is there. */
async function prepareAnswer(result: UpdateCheckResult): Promise<() => Promise<unknown>> {
  const [prompts, app] = await Promise.all([import('./update_prompt'), getAppInfo()]);
  return () => (result.hasUpdate ? prompts.showUpdatePrompt({ app, result }) : prompts.showUpToDate(app));
}

/** What to tell who did not ask: a forced update always, any other once a day at most. */
export async function findNewUpdate() {
  const result = await fetchUpdateInfo();
  if (!result.hasUpdate || (!result.forceUpdate && isResting(result))) return undefined;
  return { isBlocking: isBlocking(result), show: await prepareAnswer(result) };
}
