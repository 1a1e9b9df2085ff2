import type { CSSProperties } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import InstantIcon from '~icons/ic/round-bolt';
import BusyIcon from '~icons/ic/round-do-not-disturb-on';
import BookableIcon from '~icons/ic/round-event-available';
import type { ProviderAcceptStatus } from '../provider_record';

interface Choice {
  status: ProviderAcceptStatus;
  label: string;
  icon: Icon;
  color: string;
  /** Behind white words, where that is another one. */
  fill?: string;
}

const choices: Choice[] = [
  { status: 'instant', label: '秒接单', icon: InstantIcon, color: 'var(--color-success)' },
  { status: 'busy', label: '忙碌', icon: BusyIcon, color: 'var(--color-warning)' },
  {
    status: 'bookable',
    label: '可预约',
    icon: BookableIcon,
    color: 'var(--color-accent)',
    fill: 'var(--background-color-accent)',
  },
];

interface AcceptStatusSwitchProps {
  status: ProviderAcceptStatus;
  orderFull: boolean;
  /** A change is on its way. */
  busy: boolean;
  /** Without it the provider may change nothing. */
  onChange?: (status: ProviderAcceptStatus) => void;
}

/** How fast a provider takes orders, which buyers see in the list. */
export const AcceptStatusSwitch = ({ status, orderFull, busy, onChange }: AcceptStatusSwitchProps) => (
  <section aria-label="接单状态">
    <div className="flex gap-4 rounded-[18px] border bg-surface p-4">
      {choices.map((choice) => {
        const isChosen = choice.status === status;
        return (
          <Tappable
            key={choice.status}
            aria-pressed={isChosen}
            disabled={!onChange || busy || isChosen}
            onTap={() => onChange?.(choice.status)}
            style={{ '--tone': choice.color, '--fill': choice.fill ?? choice.color } as CSSProperties}
            className={`flex min-h-42 min-w-0 flex-1 items-center justify-center gap-8 rounded-[13px] text-13 font-extrabold ${
              isChosen
                ? 'bg-(--fill) text-white shadow-[0_4px_12px_color-mix(in_srgb,var(--fill)_32%,transparent)]'
                : onChange
                  ? 'text-secondary'
                  : 'text-tertiary'
            }`}
          >
            <choice.icon className={`size-17 shrink-0 ${isChosen || !onChange ? '' : 'text-(--tone)'}`} />
            {choice.label}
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
