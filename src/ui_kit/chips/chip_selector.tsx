import { Tappable } from '../basics/tappable';
import { brandFill } from './brand_fill';
import { useScrollChosenIntoView } from './chosen_in_sight';

interface ChipOption<Value> {
  value: Value;
  label: string;
  /** Shown after the label. */
  detail?: string;
}

interface ChipSelectorProps<Value> {
  options: readonly ChipOption<Value>[];
  selected: Value;
  onSelected: (value: Value) => void;
  compact?: boolean;
  /** For padding that scrolls with the row: `px-16`. */
  className?: string;
}

/** A row of chips that filters a list by one value. */
export function ChipSelector<Value extends string | number>({
  options,
  selected,
  onSelected,
  compact = false,
  className = '',
}: ChipSelectorProps<Value>) {
  const row = useScrollChosenIntoView(selected);
  const size = compact ? 'h-[1.75rem] px-12 text-12' : 'h-[2rem] px-14 text-13';
  return (
    // The row is a little higher than its chips, to be easier to swipe.
    <div
      ref={row}
      className={`no-scrollbar relative -my-6 flex shrink-0 gap-8 overflow-x-auto py-6 ${className}`}
    >
      {options.map(({ value, label, detail }) => {
        const isSelected = value === selected;
        return (
          <Tappable
            key={value}
            aria-pressed={isSelected}
            onTap={() => onSelected(value)}
            quiet={isSelected}
            className={`shrink-0 whitespace-nowrap rounded-full bg-accent-tint after:absolute after:inset-x-0 after:-inset-y-6 ${size} ${brandFill(isSelected)} ${
              isSelected ? 'font-extrabold' : 'font-semibold'
            }`}
          >
            {detail ? `${label} ${detail}` : label}
          </Tappable>
        );
      })}
    </div>
  );
}
