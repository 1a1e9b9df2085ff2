import type { StaffCapabilities } from '@/core/session/account_roles';

export interface ChecklistItem {
  title: string;
  subtitle: string;
  state: 'done' | 'todo' | 'blocked' | 'later';
  /** The label of the button that opens the missing step. */
  actionLabel?: string;
}

const done = (title: string, subtitle: string): ChecklistItem => ({ title, subtitle, state: 'done' });

/** The requirements for an application. */
export function buildChecklistItems(capabilities: StaffCapabilities | undefined): ChecklistItem[] {
  if (!capabilities) {
    return [{ title: '核对申请资格', subtitle: '资格服务暂时不可用，下拉刷新重试', state: 'blocked' }];
  }
  if (capabilities.staff) {
    return [
      { title: '平台员工不能申请', subtitle: '客服与大神身份必须分开，请使用个人账号', state: 'blocked' },
    ];
  }
  return [
    capabilities.realNameVerified
      ? done('完成实名认证', '已完成')
      : {
          title: '完成实名认证',
          subtitle: '大神需要实名才能结算收入',
          state: 'todo',
          actionLabel: '去认证',
        },
    walletItem(capabilities),
    { title: '选主场 · 签合同 · 缴保证金', subtitle: '提交申请后由入驻顾问陪你走完', state: 'later' },
  ];
}

function walletItem(capabilities: StaffCapabilities): ChecklistItem {
  const title = '开通钱包';
  if (capabilities.walletActive) return done(title, '已开通');
  if (!capabilities.realNameVerified) {
    return { title, subtitle: '实名后开通，订单收入会结算到这里', state: 'todo' };
  }
  const subtitle = capabilities.providerApplicationBlockReason || '钱包暂不可用';
  return { title, subtitle, state: 'todo', actionLabel: '去处理' };
}
