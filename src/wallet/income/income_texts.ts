import { formatMoney } from '@/core/money';
import { lookUp } from '@/core/values/readers';
import { formatMonthDay } from '@/core/values/times';
import type { IncomeAccount } from '../income_account';
import { taxMethodLabel } from './withdrawal/tax_breakdown';

const roles: Record<string, string> = { PROVIDER: '大神', ORDER_SERVICE: '订单客服' };

/** The role that earned the income. */
export const earnerLabel = ({ identity }: IncomeAccount) => lookUp(roles, identity) ?? '合同已终止';

export function incomeTaxHint({ taxEnabled, taxMethod }: IncomeAccount): string {
  if (!taxEnabled) return '';
  if (taxMethod === 'PAYROLL') return '个税按工资薪金由平台汇总申报，提现时不单独扣税';
  const method = taxMethodLabel(taxMethod);
  return method && `提现时按「${method}」预扣个税，免税部分（如保证金退还）不计税`;
}

export function lockedIncomeNote({ lockedCents, nextReleaseTime }: IncomeAccount): string {
  if (lockedCents < 1) return '';
  const release = nextReleaseTime ? `，最早 ${formatMonthDay(nextReleaseTime)} 起陆续可提现` : '';
  return `另有 ${formatMoney(lockedCents)} 礼物收益暂不能提现${release}（可先转入消费账户）`;
}
