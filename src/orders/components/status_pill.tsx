import { TonePill } from '@/ui_kit/chips/tone_pill';
import type { OrderTone } from '../order_status';

export const toneColors: Record<OrderTone, string> = {
  pending: 'var(--color-danger)',
  active: 'var(--color-warning)',
  confirm: 'var(--color-confirm)',
  review: 'var(--color-coaching)',
  done: 'var(--color-success)',
  after: 'var(--color-danger)',
  closed: 'var(--text-color-secondary)',
};

interface StatusPillProps {
  text: string;
  tone: OrderTone;
  /** Overrides the text size. */
  className?: string;
}

export const StatusPill = ({ text, tone, className }: StatusPillProps) => (
  <TonePill label={text} tone={toneColors[tone]} className={className} />
);
