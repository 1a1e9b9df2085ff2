import type { FormDraft } from '../inputs/form_draft';
import type { ScreenScope } from '../screen_model';
import { showConfirmDialog } from './confirm_dialog';

/**
 * Asks before an editor with unsaved changes closes, and discards them. Changes that are being saved are not
 * affected. Returns whether the editor may close.
 */
export async function confirmLeaving(
  draft: Pick<FormDraft<object>, 'isChanged' | 'isSending' | 'reset'>,
  scope: ScreenScope,
  isChanged = draft.isChanged,
): Promise<boolean> {
  if (draft.isSending) return true;
  const question = {
    title: '放弃编辑',
    message: '修改还没有保存，确定离开吗？',
    confirmLabel: '离开',
    danger: true,
  };
  if (isChanged && !(await showConfirmDialog(question))) return false;
  draft.reset(scope);
  return true;
}
