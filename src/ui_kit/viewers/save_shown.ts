import { showSuccessToast, showWarningToast } from '../overlays/toasts';
import type { ScreenScope } from '../screen_model';

/** The save button of all viewers. The outcome is not reported if the viewer has closed. */
export const saveShown = (scope: ScreenScope, save: () => Promise<boolean>) =>
  scope.act('save', async () => {
    const isSaved = await save();
    if (!scope.isOpen) return;
    if (isSaved) showSuccessToast('已保存到相册');
    else showWarningToast('保存失败');
  });
