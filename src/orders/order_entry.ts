import { isStaffAccount } from '@/core/session/account_roles';
import { type Page, pushWhenReady } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';

/** After a longer wait, the tap would seem to have no effect. */
const CHECK_TIMEOUT_MS = 500;

/** Checks whether the user may place orders, and shows the reason if not. */
export async function canPlaceOrder(): Promise<boolean> {
  if (youthModeGate('下单')) return false;
  // After a timeout the user may continue, and the backend decides.
  if (!(await isStaffAccount(CHECK_TIMEOUT_MS))) return true;
  showWarningToast('平台客服账号不能下单，请使用个人账号');
  return false;
}

let isChecking = false;

/** Opens a page for placing an order if the user may place one. Use this for all such pages. */
export async function openOrderEntry<Params extends object, Result>(
  page: Page<Params, Result>,
  params: Params,
): Promise<Result | undefined> {
  if (isChecking) return undefined;
  isChecking = true;
  return pushWhenReady(page, async () => {
    const isAllowed = await canPlaceOrder().finally(() => {
      isChecking = false;
    });
    return isAllowed ? params : undefined;
  });
}
