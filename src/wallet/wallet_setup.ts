import { pages } from '@/app/navigation/pages';
import { push, whenReady } from '@/ui_kit/navigation';
import { fetchWalletStatus, WalletKycState, WalletState, type WalletStatus } from './wallet_status';

const { notOpened } = WalletState;

/** A short label for the state of the real-name check. */
export function kycStatusLabel({ kycStatus, walletStatus }: WalletStatus): string {
  if (kycStatus === WalletKycState.none) return walletStatus === notOpened ? '未开通' : '待认证';
  return {
    [WalletKycState.pending]: '审核中',
    [WalletKycState.approved]: '已认证',
    [WalletKycState.rejected]: '未通过',
    [WalletKycState.unknown]: '待确认',
  }[kycStatus];
}

/** The state of the real-name check and the next step, as a sentence. */
export function kycStatusSummary(status: WalletStatus): string {
  const { kycStatus, realName, rejectReason } = status;
  switch (kycStatus) {
    case WalletKycState.none:
      return nextStep(status);
    case WalletKycState.pending:
      return '资料已提交，审核完成后钱包将自动启用';
    case WalletKycState.approved:
      return realName ? `${realName} · 身份信息已保护` : '身份信息已通过审核';
    case WalletKycState.rejected:
      return rejectReason ? `未通过：${rejectReason}` : '资料未通过审核，可修改后重新提交';
    default:
      return '状态暂不可用，请刷新后重试';
  }
}

function nextStep({ walletStatus, kycPhotoRequired }: WalletStatus): string {
  if (walletStatus === notOpened) return '需先开通钱包并设置资金密码';
  return kycPhotoRequired ? '上传本人证件完成认证' : '填写本人姓名与身份证号即可完成认证';
}

/**
 * Opens the next step towards a verified name: its page, or the wallet if earlier steps are missing. Resolves
 * when the user returns.
 */
export const openWalletSetup = (known?: WalletStatus): Promise<unknown> =>
  whenReady<WalletStatus, unknown>(
    async () => known ?? fetchWalletStatus(),
    (status) => (isReadyForRealName(status) ? push(pages.realName, { status }) : push(pages.wallet)),
  );

const isReadyForRealName = ({ walletEnabled, walletStatus, kycStatus, fundPasswordSet }: WalletStatus) =>
  walletEnabled && walletStatus !== notOpened && (kycStatus === WalletKycState.approved || fundPasswordSet);
