import { isCurrentUser } from '@/core/session/current_user';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { PublicProviderDetail } from '../public_provider';

type Provider = Pick<PublicProviderDetail, 'publicUserId' | 'userId'>;

export const isOwnPage = ({ publicUserId, userId }: Provider) =>
  isCurrentUser({ id: userId, username: publicUserId });

/** Returns false and shows the warning if the user is the provider. */
export function refuseSelf(warning: string, provider: Provider): boolean {
  if (!isOwnPage(provider)) return true;
  showWarningToast(warning);
  return false;
}
