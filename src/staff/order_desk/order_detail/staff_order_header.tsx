import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { formatMoney } from '@/core/money';
import { formatDateTime } from '@/core/values/times';
import { serviceTypeAccentColor, serviceTypeShortLabel } from '@/games/service_types';
import { DottedText } from '@/orders/components/dotted_text';
import { OrderIcon } from '@/orders/components/game_badge_icon';
import { ToneBanner } from '@/orders/components/tone_banner';
import type { OrderStatus, OrderTone } from '@/orders/order_status';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import { externalRefundOf, type StaffOrder } from '../staff_order';
import { frozenText, staffOrderStatusColor, staffOrderStatusLabel } from '../staff_order_texts';

/** The service, the price and the next step. */
export const StaffOrderHeader = observer(({ order }: { order: StaffOrder }) => {
  const { gameId, gameName, zoneName, serviceType, serviceSpec, status } = order;
  const scope = [gameName, zoneName, serviceTypeShortLabel(serviceType, '练'), serviceSpec]
    .filter(Boolean)
    .join(' · ');
  const notice = orderNotice(order);
  return (
    <section
      className="flex flex-col gap-12 rounded-20 border border-(--service)/28 bg-surface bg-linear-135 from-(--service)/12 to-surface p-14 dark:from-(--service)/22"
      style={{ '--service': serviceTypeAccentColor(serviceType) } as CSSProperties}
    >
      <div className="flex items-start gap-12">
        <OrderIcon gameId={gameId} gameName={gameName} serviceType={serviceType} size={50} />
        <div className="min-w-0 grow wrap-anywhere">
          <h2 className="text-16 font-black break-keep">
            <DottedText text={order.packageName || gameName} />
          </h2>
          <DottedText text={scope} className="mt-2 text-12 text-secondary" />
        </div>
        <div className="flex shrink-0 flex-col items-end gap-4">
          <span className="text-19 font-black text-(--service) tabular-nums">
            {formatMoney(order.totalAmount)}
          </span>
          <TonePill
            label={staffOrderStatusLabel(status)}
            tone={staffOrderStatusColor(status)}
            className="text-11"
          />
        </div>
      </div>
      {notice && <ToneBanner {...notice} />}
      {order.frozen && <ToneBanner tone="after" text={`${frozenText(order)}，自动确认与各类超时已暂停`} />}
    </section>
  );
});

interface Notice {
  text: string;
  tone: OrderTone;
}

/** Returns the most important notice. */
export function orderNotice(order: StaffOrder): Notice | undefined {
  const { status, csDispatchDeadline, hallDeadline, externalRefundPending } = order;
  if (externalRefundPending) {
    return {
      text: `渠道款项还没退：请到渠道后台原路退款 ${formatMoney(externalRefundOf(order))}，完成后点「确认已在渠道退款」`,
      tone: 'active',
    };
  }
  const until = (time: Date | undefined, rest: string) => (time ? `（${formatDateTime(time)} ${rest}）` : '');
  const notices: Partial<Record<OrderStatus, Notice>> = {
    PENDING_DISPATCH: {
      text: `新订单派给你了：核对需求后发布到接单大厅${until(csDispatchDeadline, '前未发布将由系统代发布')}`,
      tone: 'done',
    },
    HALL_OPEN: { text: `已发布，等待大神抢单${until(hallDeadline, '截止')}`, tone: 'confirm' },
    PENDING_PAYMENT: { text: '等待买家付款', tone: 'confirm' },
    DISPUTE: { text: '纠纷处理中，请在群里跟进双方并收集证据', tone: 'after' },
  };
  return notices[status];
}
