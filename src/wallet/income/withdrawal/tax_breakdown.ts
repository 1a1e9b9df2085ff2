import { formatMoney } from '@/core/money';
import { percentText } from '@/core/values/numbers';
import { exactTextOf, type JsonObject, lookUp, objectOrUndefined } from '@/core/values/readers';

/** How the backend calculated a tax, line by line. */
export type TaxBreakdown = readonly (readonly [label: string, value: string])[];

const labels: Record<string, string> = {
  LABOR_CUMULATIVE: '劳务报酬累计预扣',
  PER_TIME: '劳务报酬按次预扣',
  PAYROLL: '工资薪金',
};

export const taxMethodLabel = (method: string) => lookUp(labels, method) ?? '';

/** Tax is withheld from each withdrawal. */
export const isLaborTaxMethod = (method: string) => method === 'LABOR_CUMULATIVE' || method === 'PER_TIME';

/** Undefined if the snapshot is invalid or does not contain a tax on a withdrawal. */
export function readTaxBreakdown(snapshot: unknown, fallbackMethod: string): TaxBreakdown | undefined {
  const json = parseObject(exactTextOf(snapshot));
  if (!json) return undefined;
  const method = exactTextOf(json.method ?? fallbackMethod);
  if (!isLaborTaxMethod(method)) return undefined;
  const { year, month } = json;
  const hasMonth = typeof year === 'number' && typeof month === 'number';
  const money = (key: string) => moneyText(json[key]);
  const rate = ['预扣率 / 速算扣除数', rateText(json)] as const;
  return [
    ['计税方式', taxMethodLabel(method)],
    ...(hasMonth
      ? [['计税月份', `${Math.trunc(year)}年${Math.trunc(month)}月（按提现申请月）`] as const]
      : []),
    ['本次应税金额', money('taxableCents')],
    ...(method === 'PER_TIME'
      ? ([['收入额', money('revenueCents')], rate] as const)
      : ([
          ['连续月数（含本月）', monthsText(json.months)],
          ['累计收入（含本次）', money('cumulativeIncomeCents')],
          ['累计收入额（扣除费用后）', money('cumulativeRevenueCents')],
          ['累计减除费用', money('deductionCents')],
          ['累计应纳税所得额', money('cumulativeTaxableCents')],
          rate,
          ['累计应预扣税额', money('cumulativeTaxCents')],
          ['此前已预扣', money('withheldBeforeCents')],
        ] as const)),
    ['本次预扣个税', money('taxCents')],
  ];
}

function parseObject(text: string): JsonObject | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return objectOrUndefined(value);
  } catch {
    return undefined;
  }
}

const MISSING = '-';

const moneyText = (value: unknown) => (typeof value === 'number' ? formatMoney(Math.trunc(value)) : MISSING);

const monthsText = (value: unknown) => (typeof value === 'number' ? `${Math.trunc(value)} 个月` : MISSING);

/** `rateBp` is in hundredths of a percent. */
function rateText({ rateBp, quickDeductionCents }: JsonObject): string {
  if (typeof rateBp !== 'number') return MISSING;
  return `${percentText(rateBp / 100)} / ${moneyText(quickDeductionCents)}`;
}

const SETTLEMENT =
  '预扣的税款不是最终税负，次年 3 月 1 日至 6 月 30 日可在「个人所得税」App 办理年度汇算，多退少补。';

export const taxExplanationText = (method: string) =>
  method === 'LABOR_CUMULATIVE'
    ? `连续月数按自然年累计：某个月没有提现，连续累计会中断、之后重新累计；每年 1 月 1 日清零重新开始。本次预扣 = 累计应预扣税额 − 此前已预扣，算出为负时按 0，不退也不顺延。${SETTLEMENT}`
    : `按次预扣：每次提现单独计算，与其他月份无关。${SETTLEMENT}`;
