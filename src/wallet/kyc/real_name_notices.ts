import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import PendingIcon from '~icons/ic/outline-badge';
import ApprovedIcon from '~icons/ic/round-badge';

export const submissionTitle = (isApproved: boolean) => (isApproved ? '实名认证成功' : '实名认证已提交');

/** Explains what happens after the real name was submitted. */
export const explainSubmission = (isApproved: boolean) =>
  showConfirmDialog({
    title: submissionTitle(isApproved),
    message: isApproved
      ? '身份信息核验通过，钱包已开通，可以正常使用了。'
      : '资料已进入审核，审核通过后钱包会自动启用。审核进度可在「我的 - 实名认证」或钱包页查看。',
    confirmLabel: '知道了',
    icon: isApproved ? ApprovedIcon : PendingIcon,
    showCancel: false,
    dismissible: false,
  });
