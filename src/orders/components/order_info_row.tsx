import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import CopyIcon from '~icons/ic/round-content-copy';

const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-baseline gap-16 text-13">
    <dt className="shrink-0 text-secondary">{label}</dt>
    <dd className="flex min-w-0 grow justify-end text-end font-bold tabular-nums">{children}</dd>
  </div>
);

interface FactProps {
  label: string;
  value: string;
}

export const OrderInfoRow = ({ label, value }: FactProps) => (
  <Row label={label}>
    <span className="min-w-0 wrap-anywhere">{value}</span>
  </Row>
);

interface OrderInfoRowsProps {
  /** Facts without a value are left out. */
  facts: readonly (readonly [label: string, value: string | undefined | false])[];
}

export const OrderInfoRows = ({ facts }: OrderInfoRowsProps) =>
  facts.map(([label, value]) => value && <OrderInfoRow key={label} label={label} value={value} />);

/** A number that is copied by a tap. `name` is used in the toast. */
export const CopiedInfoRow = ({ label, value, name = label }: FactProps & { name?: string }) => (
  <Row label={label}>
    {value && (
      <Tappable
        onTap={() => copyTextWithToast(value, `${name}已复制`)}
        className="tap flex min-w-0 items-center gap-6 text-end"
      >
        <span className="min-w-0 wrap-anywhere">{value}</span>
        <CopyIcon className="size-15 shrink-0 text-accent" />
      </Tappable>
    )}
  </Row>
);

export const OrderInfoList = ({ children }: { children: ReactNode }) => (
  <dl className="flex flex-col gap-8">{children}</dl>
);
