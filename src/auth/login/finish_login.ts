import { pages } from '@/app/navigation/pages';
import { session } from '@/core/session/session';
import { replaceAll } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';

/** Leaves the login page for whoever opened it, or else for the main shell. */
export function finishLogin(scope: ScreenScope, onLoggedIn?: () => void) {
  if (!scope.isShown || !session.hasCompleteSession()) return;
  lightHaptic();
  if (onLoggedIn) onLoggedIn();
  else replaceAll(pages.mainShell);
}
