import { pages } from '@/app/navigation/pages';
import { joinedGroups } from '@/people/joined_groups';
import { pushWhenReady } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** The permission may have changed since the button appeared, so every tap asks anew. */
export const openCreateGroup = (scope: ScreenScope) =>
  scope.act('createGroup', () =>
    pushWhenReady(pages.createGroup, async () => {
      if (await joinedGroups.checkGroupPermission(true)) return {};
      showWarningToast('当前账号未开通建群权限');
      return undefined;
    }),
  );
