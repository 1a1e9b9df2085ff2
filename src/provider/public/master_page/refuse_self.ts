import { isCurrentUser } from '@/core/session/current_user';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { PublicProviderDetail } from '../records';

type Master = Pick<PublicProviderDetail, 'publicUserId' | 'userId'>;

export const isOwnPage = ({ publicUserId, userId }: Master) =>
  isCurrentUser({ id: userId, username: publicUserId });

/** Whether the user may do this to the master. If he is the master himself, `warning` tells him why not. */
export function refuseSelf(warning: string, master: Master): boolean {
  if (!isOwnPage(master)) return true;
  showWarningToast(warning);
  return false;
}
