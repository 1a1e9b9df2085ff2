import { markPlace } from '@/ui_kit/navigation';
import { errorMessageOf, showErrorToast } from '@/ui_kit/overlays/toasts';

/** False once the backend accepts no more attempts. */
const isWrongPassword = (error: unknown) => /资金密码错误(?!次数过多)/.test(errorMessageOf(error));

/**
 * Repeats an attempt that asks for the fund password and sends it, until the password is right. Only the backend can
 * check it.
 */
export async function retryWrongPassword<T>(attempt: () => Promise<T>): Promise<T> {
  const isStillHere = markPlace();
  for (;;) {
    try {
      return await attempt();
    } catch (error) {
      if (!isWrongPassword(error) || !isStillHere()) throw error;
      showErrorToast(error);
    }
  }
}

/**
 * Runs a payment that was started in a sheet, and then closes the sheet. It stays open if the fund password was wrong, or
 * if `pay` returns false because the user has cancelled.
 */
export async function payFromSheet(pay: () => Promise<unknown>, closeSheet: () => void): Promise<void> {
  try {
    if ((await pay()) !== false) closeSheet();
  } catch (error) {
    if (!isWrongPassword(error)) closeSheet();
    throw error;
  }
}
