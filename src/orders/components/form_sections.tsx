import type { ReactNode } from 'react';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { type FilterOption, OptionChipGroup } from '@/ui_kit/chips/filter_chips';
import InfoIcon from '~icons/ic/outline-info';

interface FormSectionCardProps {
  title: string;
  /** Stands at the end of the title's line. */
  note?: string;
  /** Stands right behind the title. */
  tag?: ReactNode;
  children: ReactNode;
}

/** A titled part of a form. */
export const FormSectionCard = ({ title, note, tag, children }: FormSectionCardProps) => (
  <section className="rounded-16 border bg-surface p-14">
    <div className="mb-10 flex items-baseline gap-12">
      <h2 className="shrink-0 text-15 font-extrabold">{title}</h2>
      {tag}
      {note && <span className="ms-auto truncate text-11 text-secondary">{note}</span>}
    </div>
    {children}
  </section>
);

interface LabelledFieldProps {
  label: string;
  /** Nobody gets on without it. */
  required?: boolean;
  children: ReactNode;
}

/** A field with its name above it. */
export const LabelledField = ({ label, required, children }: LabelledFieldProps) => (
  <div>
    <div className="mb-6 text-12 font-bold text-secondary">
      {label}
      {required && <span className="text-companion"> *</span>}
    </div>
    {children}
  </div>
);

export const ServiceNoteSection = ({ text }: { text: string }) => (
  <FormSectionCard title="服务说明">
    <p className="text-13 whitespace-pre-wrap wrap-anywhere">
      <FoldedText text={text} />
    </p>
  </FormSectionCard>
);

export interface ChoiceSectionProps extends Omit<FormSectionCardProps, 'children'> {
  options: readonly FilterOption[];
  selectedValue: string | undefined;
  /** A CSS colour for what is chosen. */
  accent: string;
  onSelected: (value: string) => void;
  /** Stands there when there is nothing to choose. */
  emptyHint?: string;
}

export const ChoiceSection = ({
  title,
  note,
  options,
  selectedValue,
  accent,
  onSelected,
  emptyHint,
}: ChoiceSectionProps) => (
  <FormSectionCard title={title} note={note}>
    {options.length ? (
      <OptionChipGroup
        options={options}
        selectedValue={selectedValue}
        selectedColor={accent}
        onSelected={onSelected}
      />
    ) : (
      <p className="text-12 text-secondary">{emptyHint}</p>
    )}
  </FormSectionCard>
);

export const HintLine = ({ text }: { text: string }) => (
  <p className="flex gap-6 text-12 leading-[1.6] text-secondary">
    <InfoIcon className="mt-3 size-14 shrink-0" />
    <span className="min-w-0 wrap-anywhere">{text}</span>
  </p>
);

/** Says in place of a list why there is none. */
export const OrderHintBox = ({ text }: { text: string }) => (
  <p className="rounded-12 bg-surface px-14 py-16 text-center text-12 text-secondary">{text}</p>
);

/** For somebody who orders from a provider with both hands full. */
export const BusyMasterNotice = () => (
  <p className="flex gap-8 rounded-14 border border-warning/35 bg-warning/8 px-12 py-10 text-12 font-semibold dark:bg-warning/16">
    <InfoIcon className="mt-1 size-16 shrink-0 text-warning" />
    TA 手上的订单已达同时接单上限，要等 TA 完成其他订单后才能接你的单。超时未接单会自动全额退款。
  </p>
);
