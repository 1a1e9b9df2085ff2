import type { CSSProperties } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { acceptStatusLook } from '../../public/public_provider';
import type { ProviderAcceptStatus } from '../provider_record';

const statuses = Object.keys(acceptStatusLook) as ProviderAcceptStatus[];

/** The provider's own view uses the accent colour for "bookable", darker behind white text. */
const ownViolet = { color: 'var(--color-accent)', fill: 'var(--background-color-accent)' };

interface AcceptStatusSwitchProps {
  status: ProviderAcceptStatus;
  orderFull: boolean;
  /** A change is in flight. */
  busy: boolean;
  /** Undefined makes it read-only. */
  onChange?: (status: ProviderAcceptStatus) => void;
}

/** The status that buyers see in the providers list. */
export const AcceptStatusSwitch = ({ status, orderFull, busy, onChange }: AcceptStatusSwitchProps) => (
  <section aria-label="接单状态">
    <div className="flex gap-4 rounded-[18px] border bg-surface p-4">
      {statuses.map((choice) => {
        const isChosen = choice === status;
        const { text, icon: Drawing, color } = acceptStatusLook[choice];
        const tone = choice === 'bookable' ? ownViolet : { color, fill: color };
        return (
          <Tappable
            key={choice}
            aria-pressed={isChosen}
            disabled={!onChange || busy || isChosen}
            onTap={() => onChange?.(choice)}
            style={{ '--tone': tone.color, '--fill': tone.fill } as CSSProperties}
            className={`flex min-h-42 min-w-0 flex-1 items-center justify-center gap-8 rounded-[13px] text-13 font-extrabold ${
              isChosen
                ? 'bg-(--fill) text-white shadow-[0_4px_12px_color-mix(in_srgb,var(--fill)_32%,transparent)]'
                : onChange
                  ? 'text-secondary'
                  : 'text-tertiary'
            }`}
          >
            <Drawing className={`size-17 shrink-0 ${isChosen || !onChange ? '' : 'text-(--tone)'}`} />
            {text}
          </Tappable>
        );
      })}
    </div>
    <p className="mt-8 text-center text-11 text-secondary">{captionOf(busy, orderFull)}</p>
  </section>
);

function captionOf(busy: boolean, orderFull: boolean): string {
  if (busy) return '正在切换…';
  if (orderFull) return '手上订单已满，老板看到的是「忙碌」；完成订单后恢复为你设的状态';
  return '接单状态 · 老板在大神列表里会看到';
}
