import { isStaffAccount } from '@/core/session/account_roles';
import { type Page, pushWhenReady } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';

/** A longer wait would make the tap seem lost. */
const PATIENCE_MS = 500;

/** Whether the signed-in user may order something; if not, he is told why. */
export async function canPlaceOrder(): Promise<boolean> {
  if (youthModeGate('下单')) return false;
  // If this is not known in time, the user goes on and the backend decides.
  if (!(await isStaffAccount(PATIENCE_MS))) return true;
  showWarningToast('平台客服账号不能下单，请使用个人账号');
  return false;
}

let isChecking = false;

/** Opens a page on which something is ordered. Every such page is opened through here. */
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
