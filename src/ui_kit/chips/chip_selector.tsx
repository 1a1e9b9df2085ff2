import { useRef } from 'react';
import { Tappable } from '../basics/tappable';
import { prefersReducedMotion } from '../theme/motion_preference';
import { brandFill } from './brand_fill';

export interface ChipOption<Value> {
  value: Value;
  label: string;
  /** Stands after the label. */
  detail?: string;
}

interface ChipSelectorProps<Value> {
  options: readonly ChipOption<Value>[];
  selected: Value;
  onSelected: (value: Value) => void;
  compact?: boolean;
  /** For the space around the row, which scrolls along: `px-16`. */
  className?: string;
}

function scrollToMiddle(chip: HTMLElement) {
  const row = chip.parentElement!;
  row.scrollTo({
    left: chip.offsetLeft + (chip.offsetWidth - row.clientWidth) / 2,
    behavior: prefersReducedMotion() ? 'instant' : 'smooth',
  });
}

/** A row of chips that filters a list by one value. */
export function ChipSelector<Value extends string | number>({
  options,
  selected,
  onSelected,
  compact = false,
  className = '',
}: ChipSelectorProps<Value>) {
  const chips = useRef(new Map<Value, HTMLElement>());
  const choose = (value: Value) => {
    onSelected(value);
    scrollToMiddle(chips.current.get(value)!);
  };
  const size = compact ? 'h-[1.75rem] px-12 text-12' : 'h-[2rem] px-14 text-13';
  return (
    // The row is a little higher than its chips, for the thumb.
    <div className={`no-scrollbar relative -my-6 flex shrink-0 gap-8 overflow-x-auto py-6 ${className}`}>
      {options.map(({ value, label, detail }) => {
        const isSelected = value === selected;
        return (
          <Tappable
            key={value}
            ref={(chip) => void (chip && chips.current.set(value, chip))}
            aria-pressed={isSelected}
            onTap={() => choose(value)}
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
