import type { CSSProperties } from 'react';

interface TonePillProps {
  label: string;
  tone: string;
  /** Replaces the default text size. */
  className?: string;
}

/** A state in its colour. */
export const TonePill = ({ label, tone, className = 'text-[0.65625rem]' }: TonePillProps) => (
  <span
    className={`shrink-0 rounded-full bg-(--tone)/14 px-7 py-2 leading-[1.4] font-bold whitespace-nowrap text-tone ${className}`}
    style={{ '--tone': tone } as CSSProperties}
  >
    {label}
  </span>
);
