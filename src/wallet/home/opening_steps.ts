import { WalletKycState, WalletState, type WalletStatus } from '../wallet_status';

export interface OpeningStep {
  name: 'open' | 'fundPassword' | 'realName';
  title: string;
  description: string;
  actionLabel: string;
  /** Why the last attempt failed. */
  reason?: string;
  isDone: boolean;
  /** The earlier steps are done. */
  isEnabled: boolean;
}

/** The steps to open a wallet, in order. */
export function openingSteps(status: WalletStatus): OpeningStep[] {
  const { walletStatus, fundPasswordSet, kycStatus } = status;
  const isOpen = walletStatus !== WalletState.notOpened;
  const isInSetup = walletStatus === WalletState.pendingSetup;
  return [
    {
      name: 'open',
      title: '开通钱包',
      description: '一键创建你的钱包账户',
      actionLabel: '立即开通',
      isDone: isOpen,
      isEnabled: !isOpen,
    },
    {
      name: 'fundPassword',
      title: '设置资金密码',
      description: '6 位数字，提现等资金操作时验证，与账号与安全中的资金密码通用',
      actionLabel: '去设置',
      isDone: fundPasswordSet,
      isEnabled: isInSetup && !fundPasswordSet,
    },
    {
      name: 'realName',
      ...realNameWords(status),
      isDone: kycStatus === WalletKycState.approved,
      isEnabled: status.walletEnabled && isInSetup && fundPasswordSet && kycStatus !== WalletKycState.pending,
    },
  ];
}

function realNameWords({ kycStatus, kycPhotoRequired, rejectReason }: WalletStatus) {
  const description = kycPhotoRequired
    ? '上传身份证正反面，审核通过后钱包自动启用'
    : '填写本人姓名与身份证号，核验通过后钱包立即启用';
  if (kycStatus !== WalletKycState.rejected) {
    return { title: '完成实名认证', description, actionLabel: '去认证' };
  }
  const reason = rejectReason && `${kycPhotoRequired ? '驳回' : '未通过'}原因：${rejectReason}`;
  return { title: '重新提交实名认证', description, actionLabel: '重新提交', reason };
}
