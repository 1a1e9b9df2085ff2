import type { CSSProperties, ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { MetaRoom } from './meta_room';

export const cardTones = {
  active: 'var(--color-accent)',
  success: 'var(--color-success)',
  danger: 'var(--color-danger)',
  closed: 'var(--text-color-tertiary)',
};

interface OrderCardFrameProps {
  testId: string;
  icon: Icon;
  kind: string;
  /** A short number that identifies it. */
  detail?: string;
  /** A CSS colour. */
  tone: string;
  status?: { label: string; tone: string };
  /** The label of the link at the bottom. */
  foot: string;
  onTap: () => void;
  children: ReactNode;
}

/** The common frame of cards about orders. */
export const OrderCardFrame = ({
  testId,
  icon: Sign,
  kind,
  detail,
  tone,
  status,
  foot,
  onTap,
  children,
}: OrderCardFrameProps) => (
  <Tappable
    data-testid={testId}
    onTap={onTap}
    className="block w-(--narrow-width) overflow-hidden rounded-10 border bg-surface text-start"
    style={{ '--tone': tone } as CSSProperties}
  >
    <span className="flex flex-wrap items-center gap-y-4 bg-(--tone)/8 px-12 py-8 text-11 dark:bg-(--tone)/16">
      <Sign className="size-13 shrink-0 text-(--tone)" />
      <span className="ms-5 shrink-0 text-[0.71875rem] font-extrabold text-(--tone)">{kind}</span>
      {detail && <span className="ms-6 truncate text-tertiary tabular-nums">{detail}</span>}
      {status && (
        <span className="ms-auto flex ps-8">
          <TonePill {...status} />
        </span>
      )}
    </span>
    {children}
    <span className="mt-11 flex items-center border-t py-8 ps-12 pe-14 text-[0.71875rem] font-bold text-accent">
      {foot}
      <ChevronIcon className="size-15" />
      <MetaRoom className="ms-auto" />
    </span>
  </Tappable>
);

/** The last digits, which are enough to distinguish two numbers. */
export const shortNumber = (number: string) => number && `No.${number.slice(-6)}`;
