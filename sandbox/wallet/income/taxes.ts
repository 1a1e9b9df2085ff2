import { timeText } from '../../world';

/** The part of earlier withdrawals that affects the tax. */
interface TaxedWithdrawal {
  taxableCents: number;
  taxCents: number;
  appliedAt: number;
}

/** The upper limit, the rate in hundredths of a percent, and the quick deduction. */
type Bracket = [limit: number, rateBp: number, quickDeduction: number];

const yearly: Bracket[] = [
  [3_600_000, 300, 0],
  [14_400_000, 1_000, 252_000],
  [30_000_000, 2_000, 1_692_000],
  [42_000_000, 2_500, 3_192_000],
  [66_000_000, 3_000, 5_292_000],
  [96_000_000, 3_500, 8_592_000],
  [Number.POSITIVE_INFINITY, 4_500, 18_192_000],
];
const single: Bracket[] = [
  [2_000_000, 2_000, 0],
  [5_000_000, 3_000, 200_000],
  [Number.POSITIVE_INFINITY, 4_000, 700_000],
];
const monthlyDeduction = 500_000;

function taxOn(cents: number, brackets: Bracket[]) {
  const [, rateBp, quickDeductionCents] = brackets.find(([limit]) => cents <= limit)!;
  return { rateBp, quickDeductionCents, tax: Math.round((cents * rateBp) / 10_000) - quickDeductionCents };
}

/** Calculates the tax of a withdrawal. Returns all intermediate values for the app to show. */
export function taxFor(method: string, taxableCents: number, earlier: TaxedWithdrawal[], now: number) {
  const [year, month] = timeText(now).split('-').map(Number) as [number, number];
  const head = { method, year, month, taxableCents };
  if (method === 'PER_TIME') {
    const revenueCents =
      taxableCents <= 400_000 ? Math.max(0, taxableCents - 80_000) : Math.round(taxableCents * 0.8);
    const { tax, ...rate } = taxOn(revenueCents, single);
    return { ...head, revenueCents, ...rate, taxCents: tax };
  }
  if (method !== 'LABOR_CUMULATIVE') return { ...head, taxCents: 0 };

  const monthOf = ({ appliedAt }: TaxedWithdrawal) => timeText(appliedAt).slice(0, 7);
  const name = (number: number) => `${year}-${String(number).padStart(2, '0')}`;
  let first = month;
  while (first > 1 && earlier.some((one) => monthOf(one) === name(first - 1))) first -= 1;
  const counted = earlier.filter((one) => monthOf(one) >= name(first));
  const sum = (key: 'taxableCents' | 'taxCents') => counted.reduce((total, one) => total + one[key], 0);

  const months = month - first + 1;
  const cumulativeIncomeCents = sum('taxableCents') + taxableCents;
  const cumulativeRevenueCents = Math.round(cumulativeIncomeCents * 0.8);
  const deductionCents = months * monthlyDeduction;
  const cumulativeTaxableCents = Math.max(0, cumulativeRevenueCents - deductionCents);
  const { tax: cumulativeTaxCents, ...rate } = taxOn(cumulativeTaxableCents, yearly);
  const withheldBeforeCents = sum('taxCents');
  return {
    ...head,
    months,
    cumulativeIncomeCents,
    cumulativeRevenueCents,
    deductionCents,
    cumulativeTaxableCents,
    ...rate,
    cumulativeTaxCents,
    withheldBeforeCents,
    taxCents: Math.max(0, cumulativeTaxCents - withheldBeforeCents),
  };
}
