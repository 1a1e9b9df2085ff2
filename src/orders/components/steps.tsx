import { type CSSProperties, Fragment } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import ArrowIcon from '~icons/ic/round-chevron-right';

interface StepStripProps {
  /** A CSS colour. */
  accent: string;
  steps: readonly { icon: Icon; label: string }[];
}

/** The next steps of an order, in sequence. */
export const StepStrip = ({ accent, steps }: StepStripProps) => (
  <ol className="flex items-center rounded-16 border bg-surface px-8 py-12">
    {steps.map(({ icon: Sign, label }, index) => (
      <Fragment key={label}>
        {index > 0 && <ArrowIcon aria-hidden="true" className="size-16 shrink-0 text-secondary opacity-60" />}
        <li className="flex min-w-0 flex-1 flex-col items-center gap-4 text-center text-11 font-bold">
          <Sign className="size-20" style={{ color: accent }} />
          {label}
        </li>
      </Fragment>
    ))}
  </ol>
);

interface OrderStepBarProps {
  titles: readonly string[];
  /** The current step, from 0. */
  step: number;
  /** A CSS colour. */
  accent: string;
}

/** The progress in a form with several steps. */
export const OrderStepBar = ({ titles, step, accent }: OrderStepBarProps) => (
  <ol className="flex gap-8 text-12" style={{ '--tone': accent } as CSSProperties}>
    {titles.map((title, index) => (
      <li
        key={title}
        aria-current={index === step ? 'step' : undefined}
        className={`flex min-w-0 flex-1 flex-col gap-5 ${index === step ? 'font-extrabold text-tone' : 'text-secondary'}`}
      >
        <span
          className={`h-3 rounded-full transition-colors duration-220 ${
            index <= step ? 'bg-(--tone)' : 'bg-(--text-color-tertiary)/25'
          }`}
        />
        <span className="truncate">
          {index + 1} {title}
        </span>
      </li>
    ))}
  </ol>
);
