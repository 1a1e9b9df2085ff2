import { showConfirmDialog } from './confirm_dialog';

/** Asks whoever leaves an editor with something unsaved in it. */
export const confirmDiscard = () =>
  showConfirmDialog({
    title: '放弃编辑',
    message: '修改还没有保存，确定离开吗？',
    confirmLabel: '离开',
    danger: true,
  });
