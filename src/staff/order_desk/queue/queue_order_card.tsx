import type { CSSProperties } from 'react';
import { formatMoney } from '@/core/money';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import type { StaffOrder } from '../staff_order';
import type { StaffOrderAction } from '../staff_order_actions';
import {
  canBeFrozen,
  frozenText,
  isPublishable,
  staffOrderStatusColor,
  staffOrderStatusLabel,
  staffQueueHint,
} from '../staff_order_texts';

interface QueueOrderCardProps {
  order: StaffOrder;
  /** A request about this order is in flight. */
  busy: boolean;
  onOpen: () => void;
  onAction: (action: StaffOrderAction) => void;
}

/** An order in the queue, with its next step. */
export function QueueOrderCard({ order, busy, onOpen, onAction }: QueueOrderCardProps) {
  const { orderNo, status, frozen, packageName, gameName, externalOrderNo } = order;
  return (
    <article data-order={order.id} className="relative overflow-hidden rounded-[18px] border bg-surface">
      {/* Covers the card below its buttons, so that a tap anywhere else opens the order. */}
      <Tappable
        label={`查看订单 ${orderNo}`}
        disabled={busy}
        onTap={onOpen}
        press="tint"
        className="absolute inset-0 size-full"
      />
      <div className="pointer-events-none relative px-14 pt-13 pb-12">
        <div className="flex items-center gap-6">
          <span className="min-w-0 grow truncate text-11 text-secondary tabular-nums">{orderNo}</span>
          {frozen && <TonePill label="已冻结" tone="var(--color-danger)" />}
          <TonePill label={staffOrderStatusLabel(status)} tone={staffOrderStatusColor(status)} />
        </div>
        <div className="mt-4 flex items-baseline gap-12">
          <h3 className="min-w-0 grow truncate text-15 font-extrabold">{packageName || gameName}</h3>
          <span className="text-16 font-black tabular-nums">{formatMoney(order.totalAmount)}</span>
        </div>
        <p className="mt-2 truncate text-11 text-secondary">{queueCardMeta(order)}</p>
        {externalOrderNo && (
          <p className="mt-2 truncate text-10 text-secondary tabular-nums">订单号 {externalOrderNo}</p>
        )}
        <Hint order={order} />
        <div className="pointer-events-auto mt-12 flex flex-wrap justify-end gap-8">
          {isPublishable(order) && (
            <Tappable
              disabled={busy}
              onTap={() => onAction('publish')}
              press="shrink"
              className="min-h-40 grow rounded-[13px] bg-accent px-12 text-13 whitespace-nowrap font-extrabold text-on-accent transition-[opacity,scale] disabled:opacity-55"
            >
              {busy ? '处理中…' : '发布到接单大厅'}
            </Tappable>
          )}
          <div className="flex gap-8">
            {canBeFrozen(order) && (
              <OutlineButton
                label={frozen ? '解冻' : '冻结'}
                disabled={busy}
                onTap={() => onAction(frozen ? 'unfreeze' : 'freeze')}
              />
            )}
            <OutlineButton label="详情" disabled={busy} onTap={onOpen} />
          </div>
        </div>
      </div>
    </article>
  );
}

/** Buyer, game, region and provider. */
export const queueCardMeta = ({ buyerNickname, gameName, zoneName, region, providerName }: StaffOrder) =>
  [buyerNickname, gameName, zoneName, region, providerName && `大神 ${providerName}`]
    .filter(Boolean)
    .join(' · ') || '—';

function Hint({ order }: { order: StaffOrder }) {
  const { frozen, status, externalRefundPending } = order;
  const tone = frozen ? 'var(--color-danger)' : 'var(--color-warning)';
  const isCall = frozen || externalRefundPending || status === 'PENDING_DISPATCH';
  const hint = externalRefundPending ? '渠道款项待退，点击处理' : staffQueueHint(status);
  return (
    <p
      className={`mt-6 line-clamp-2 text-[0.71875rem] font-semibold wrap-anywhere ${isCall ? 'text-tone' : 'text-secondary'}`}
      style={{ '--tone': tone } as CSSProperties}
    >
      {frozen ? frozenText(order) : hint}
    </p>
  );
}

interface OutlineButtonProps {
  label: string;
  disabled: boolean;
  onTap: () => void;
}

const OutlineButton = ({ label, disabled, onTap }: OutlineButtonProps) => (
  <Tappable
    disabled={disabled}
    onTap={onTap}
    className="tap min-h-40 shrink-0 rounded-[13px] border bg-page-background px-16 text-13 font-bold text-secondary disabled:opacity-50"
  >
    {label}
  </Tappable>
);
