import type { OrderPolicy } from '@/orders/order_policy';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import RefundIcon from '~icons/ic/round-currency-exchange';
import TimeIcon from '~icons/ic/round-schedule';
import ShieldIcon from '~icons/ic/round-shield';
import WarningIcon from '~icons/ic/round-warning';

const notesFor = (policy: OrderPolicy | undefined) => [
  {
    label: '有效期',
    text: `订单支付后${policy ? ` ${policy.acceptTimeoutHours} 小时内` : ''}大神未接单，订单将自动取消并全额退款。`,
    icon: TimeIcon,
    color: 'text-info',
  },
  {
    label: '退款规则',
    text: '大神接单前可随时取消并全额退款。',
    icon: RefundIcon,
    color: 'text-success',
  },
  {
    label: '温馨提示',
    text: '请全程在 App 内沟通与支付，脱离平台的私下交易无法获得保障。',
    icon: ShieldIcon,
    color: 'text-warning',
  },
];

/** The rules for buyers, with a link to report a provider. */
export const PurchaseNotes = ({
  policy,
  onReport,
}: {
  policy: OrderPolicy | undefined;
  onReport: () => void;
}) => (
  <>
    <ul className="flex flex-col gap-10">
      {notesFor(policy).map(({ label, text, icon: Drawing, color }) => (
        <li key={label} className="flex gap-8 text-12 leading-[1.6] text-secondary">
          <Drawing className={`mt-3 size-14 shrink-0 ${color}`} />
          <p>
            <b className="text-primary">{label}：</b>
            {text}
          </p>
        </li>
      ))}
    </ul>
    <Tappable
      onTap={onReport}
      className="mt-12 -mb-4 flex min-h-44 w-full items-center gap-6 border-t pt-10 text-start text-12 text-secondary"
    >
      <WarningIcon className="size-13 shrink-0 text-danger" />
      <span className="min-w-0 flex-1">如遇大神引导脱离平台交易等违规行为，可点此举报</span>
      <ChevronIcon className="size-16 shrink-0 text-tertiary" />
    </Tappable>
  </>
);
