import { getAppInfo } from '@/platform/device';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import { fetchUpdateInfo, isResting, type UpdateCheckResult } from './update_check';

let isChecking = false;

interface CheckOptions {
  /** The user asked: he hears the answer whatever it is, and a failure too. */
  manual: boolean;
  /** Whether whoever asked is still there to be told. */
  isShown: () => boolean;
}

/** Ends when the user has answered the prompt. Nothing when the check failed, or another one runs. */
export async function checkForUpdate({
  manual,
  isShown,
}: CheckOptions): Promise<UpdateCheckResult | undefined> {
  if (isChecking) return undefined;
  isChecking = true;
  try {
    const result = await fetchUpdateInfo();
    const isNews = result.hasUpdate && (result.forceUpdate || !isResting(result));
    if (!manual && !isNews) return result;
    const [prompts, app] = await Promise.all([import('./update_prompt'), getAppInfo()]);
    if (!isShown()) return result;
    if (result.hasUpdate) await prompts.showUpdatePrompt({ app, result });
    else await prompts.showUpToDate(app);
    return result;
  } catch (error) {
    if (manual && isShown()) showErrorToast(error);
    return undefined;
  } finally {
    isChecking = false;
  }
}
