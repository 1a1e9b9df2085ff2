import { formatMonthDayTime } from '@/core/values/times';

/** The deadline for the deposit of a contract that has not begun yet. */
export const PayDeadline = ({ deadline }: { deadline: Date }) => (
  <p className="mt-8 text-12 text-tone [--tone:#ffa726]">
    请在 {formatMonthDayTime(deadline)} 前缴足，逾期系统将自动关闭本次签约
  </p>
);
