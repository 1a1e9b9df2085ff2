import type { ReactNode } from 'react';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { type FilterOption, OptionChipGroup } from '@/ui_kit/chips/filter_chips';
import InfoIcon from '~icons/ic/outline-info';

interface FormSectionCardProps {
  title: string;
  /** Shown at the end of the title line. */
  note?: string;
  /** Shown right after the title. */
  tag?: ReactNode;
  children: ReactNode;
}

/** A section of a form. */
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
  required?: boolean;
  children: ReactNode;
}

/** A field with its label above it. */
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
  /** The CSS colour of the selected option. */
  accent: string;
  onSelected: (value: string) => void;
  /** Shown if there are no options. */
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

/** Explains why a list is empty. */
export const OrderHintBox = ({ text }: { text: string }) => (
  <p className="rounded-12 bg-surface px-14 py-16 text-center text-12 text-secondary">{text}</p>
);

/** Warns the buyer that the provider has no free capacity. */
export const BusyMasterNotice = () => (
  <p className="flex gap-8 rounded-14 border border-warning/35 bg-warning/8 px-12 py-10 text-12 font-semibold dark:bg-warning/16">
    <InfoIcon className="mt-1 size-16 shrink-0 text-warning" />
    TA 手上的订单已达同时接单上限，要等 TA 完成其他订单后才能接你的单。超时未接单会自动全额退款。
  </p>
);
