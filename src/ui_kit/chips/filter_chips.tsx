/*
 * Provides pills for choosing options or regions, and plain tags. The option group and the region
 * bar share one pill and leave the selection to the caller: taps are reported, and new props
 * change the look. The group wraps and can select several values, while the region bar scrolls
 * sideways and brings the chosen pill into view.
 */
import type { CSSProperties } from 'react';
import CheckIcon from '~icons/ic/round-check';
import { Tappable } from '../basics/tappable';
import { brandFill } from './brand_fill';
import { useScrollChosenIntoView } from './chosen_in_sight';

export interface FilterOption {
  value: string;
  label: string;
}

interface SelectPillProps {
  label: string;
  /**
   * The check mark takes the place of side padding: 6 + 13 + 3 + 8 for padding, icon, gap and
   * padding equals the 15 + 15 of an unselected pill. Change these numbers together.
   */
  selected: boolean;
  /** Replaces the brand gradient of the selected pill. */
  selectedColor?: string;
  onTap: () => void;
}

/** Selecting a pill must not change its width, or the others would move under the finger. */
const SelectPill = ({ label, selected, selectedColor, onTap }: SelectPillProps) => (
  <Tappable
    aria-pressed={selected}
    onTap={onTap}
    quiet={selected}
    style={{ '--chosen': selectedColor } as CSSProperties}
    className={`flex min-h-[1.875rem] max-w-full shrink-0 items-center gap-3 rounded-full bg-accent-tint text-[0.78125rem] after:absolute after:inset-x-0 after:-inset-y-4 ${brandFill(selected)} ${
      selected ? 'ps-6 pe-8 font-extrabold' : 'px-15 font-semibold'
    }`}
  >
    {selected && <CheckIcon className="size-13 shrink-0" />}
    <span className="truncate">{label}</span>
  </Tappable>
);

/**
 * `multiSelect` decides which selection props apply. Checks on `props.multiSelect` let TypeScript
 * narrow to the matching half, so the code reads those props through `props`.
 */
type OptionChipGroupProps = { options: readonly FilterOption[]; selectedColor?: string } & (
  | { multiSelect?: false; selectedValue?: string; onSelected: (value: string) => void }
  | { multiSelect: true; selectedValues: ReadonlySet<string>; onChanged: (values: Set<string>) => void }
);

/** Wrapping options with single selection, or with multiple selection and "全部" in front. */
export function OptionChipGroup(props: OptionChipGroupProps) {
  const { options, selectedColor } = props;
  const isSelected = (value: string) =>
    props.multiSelect ? props.selectedValues.has(value) : props.selectedValue === value;
  const choose = (value: string) => {
    // With single selection, a tap on the chosen pill reports its value again; it does not clear
    // the choice.
    if (!props.multiSelect) return props.onSelected(value);
    // Works on a copy, because the caller's set is read-only and a new object lets React notice
    // the change.
    const values = new Set(props.selectedValues);
    // `delete` returns false if the value was not there, which makes this a toggle: tapping "1"
    // turns 1 and 2 into 2, and tapping it again adds it back.
    if (!values.delete(value)) values.add(value);
    props.onChanged(values);
  };
  // "全部" needs at least two options to appear. It looks selected once each option is in the set,
  // and a tap reports a new set of the current options, dropping values that are no longer
  // offered.
  return (
    <div className="flex flex-wrap gap-8">
      {props.multiSelect && options.length > 1 && (
        <SelectPill
          label="全部"
          selected={options.every(({ value }) => isSelected(value))}
          selectedColor={selectedColor}
          onTap={() => props.onChanged(new Set(options.map(({ value }) => value)))}
        />
      )}
      {options.map(({ value, label }) => (
        <SelectPill
          key={value}
          label={label}
          selected={isSelected(value)}
          selectedColor={selectedColor}
          onTap={() => choose(value)}
        />
      ))}
    </div>
  );
}

interface RegionFilterBarProps {
  regions: readonly FilterOption[];
  selectedRegion?: string;
  /** Undefined means all regions. */
  onSelected: (region: string | undefined) => void;
  /** For padding that scrolls with the row: `px-16`. */
  className?: string;
}

export function RegionFilterBar({
  regions,
  selectedRegion,
  onSelected,
  className = '',
}: RegionFilterBarProps) {
  // A region missing from the list becomes undefined, which is the value of "全部区服", so that pill
  // is lit instead of none.
  const current = regions.find(({ value }) => value === selectedRegion)?.value;
  const choices = [{ value: undefined, label: '全部区服' }, ...regions];
  // Follows the pill that is lit, not the raw prop. If the regions arrive later, this value
  // changes from undefined to the region, and the row then scrolls to it.
  const row = useScrollChosenIntoView(current);
  // A tap on the current pill is not reported, so the caller does not load the same list twice.
  return (
    <div
      ref={row}
      className={`no-scrollbar relative -my-4 flex shrink-0 gap-8 overflow-x-auto py-4 ${className}`}
    >
      {choices.map(({ value, label }) => (
        <SelectPill
          key={value ?? ''}
          label={label}
          selected={value === current}
          onTap={() => value !== current && onSelected(value)}
        />
      ))}
    </div>
  );
}

/** Small tags that cannot be tapped. */
export function TagWrap({ tags }: { tags: readonly string[] }) {
  // Blank tags are dropped: " a " and " " leave just "a". With nothing left no element is
  // rendered, so a parent's gap is not spent on an empty box. Repeated tags stay, which is why the
  // keys are positions.
  const shown = tags.map((tag) => tag.trim()).filter(Boolean);
  if (!shown.length) return null;
  return (
    <div className="flex flex-wrap gap-4">
      {shown.map((tag, index) => (
        <span
          key={index}
          className="max-w-full truncate rounded-4 bg-accent-tint px-6 py-2 text-10 font-bold text-secondary"
        >
          {tag}
        </span>
      ))}
    </div>
  );
}
