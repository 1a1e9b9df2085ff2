import { formatMoney } from '@/core/money';
import { lookUp } from '@/core/values/readers';
import { limitsText } from '../../components/limits_text';
import type { WalletRules } from '../../wallet_rules';
import { isLaborTaxMethod, taxMethodLabel } from './tax_breakdown';
import type { WithdrawPreview, WithdrawRecord } from './withdraw_record';

export const withdrawLimitsText = ({
  withdrawMinCents,
  withdrawMaxCents,
  withdrawDailyMaxCents,
}: WalletRules) =>
  limitsText({ min: withdrawMinCents, max: withdrawMaxCents, dailyMax: withdrawDailyMaxCents }, formatMoney);

/** The tax note in the confirmation of a withdrawal, above the link to the calculation. */
export function withdrawTaxNote({ taxMethod, taxable, exempt, tax }: WithdrawPreview): string {
  const free = exempt >= 1 ? `，免税 ${formatMoney(exempt)}` : '';
  const none = tax < 1 ? '按累计计算，本次无需预扣。' : '';
  return `${taxMethodLabel(taxMethod)}：应税 ${formatMoney(taxable)}${free}。${none}税额在提交申请时锁定，提现失败或被驳回时随本金一并退回。`;
}

const statuses: Record<string, { label: string; color: string }> = {
  0: { label: '待审核', color: '#f59e0b' },
  1: { label: '处理中', color: 'var(--color-accent)' },
  2: { label: '已到账', color: '#22c55e' },
  3: { label: '已驳回', color: '#f43f5e' },
  4: { label: '失败', color: '#f43f5e' },
};

export const withdrawStatusOf = ({ status }: WithdrawRecord) =>
  lookUp(statuses, status) ?? { label: '未知状态', color: '#f59e0b' };

/** The money was returned to the income account. */
const isWithdrawReturned = ({ status }: WithdrawRecord) => status === '3' || status === '4';

export const withdrawChannelLabel = ({ payoutChannel, payoutBankName }: WithdrawRecord) =>
  payoutChannel.toLowerCase() === 'alipay' ? '支付宝' : payoutBankName || '银行卡';

/** 手续费 ¥2.00 · 个税 ¥5.00 · 到账 ¥93.00 */
export function withdrawMoneyLine(record: WithdrawRecord): string {
  const { fee, tax, actual, taxMethod } = record;
  const isReturned = isWithdrawReturned(record);
  const returnedTax = isReturned && tax >= 1 ? '（已退回）' : '';
  return [
    `手续费 ${formatMoney(fee)}`,
    tax >= 1 || isLaborTaxMethod(taxMethod) ? `个税 ${formatMoney(tax)}${returnedTax}` : '',
    isReturned ? '未到账' : `到账 ${formatMoney(actual)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** 劳务报酬累计预扣 · 应税 ¥100.00 · 2026年6月; "" without a tax. */
export function withdrawTaxLine({ taxMethod, taxable, exempt, taxYear, taxMonth }: WithdrawRecord): string {
  const method = taxMethodLabel(taxMethod);
  if (!method) return '';
  return [
    method,
    taxable >= 1 && `应税 ${formatMoney(taxable)}`,
    exempt >= 1 && `免税 ${formatMoney(exempt)}`,
    taxYear !== undefined && taxMonth !== undefined && `${taxYear}年${taxMonth}月`,
  ]
    .filter(Boolean)
    .join(' · ');
}

interface WithdrawStep {
  label: string;
  time: Date | undefined;
  isReached: boolean;
}

/** The steps from the request to the payout or refund. */
export function withdrawSteps({ status, appliedAt, reviewedAt, paidAt }: WithdrawRecord): WithdrawStep[] {
  const isReviewed = status !== '0';
  const ends: Record<string, string> = { 2: '已到账', 3: '已驳回并退款', 4: '打款失败并退款' };
  return [
    { label: '已申请', time: appliedAt, isReached: true },
    {
      label: isReviewed ? '已审核' : '待审核',
      time: isReviewed ? reviewedAt : undefined,
      isReached: isReviewed,
    },
    {
      label: ends[status] ?? '等待到账',
      time: status === '2' ? paidAt : undefined,
      isReached: status in ends,
    },
  ];
}
