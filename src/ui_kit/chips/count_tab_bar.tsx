/*
 * Draws a row of tabs that scrolls sideways, while the caller holds the selection. A tap reports
 * the tab's value, and the look changes when the caller passes it back as `selected`. The scroll
 * hook then finds the chosen tab by its `aria-pressed` and moves it to the middle, so that
 * attribute is needed for more than accessibility.
 */
import { Tappable } from '../basics/tappable';
import { brandFill } from './brand_fill';
import { useScrollChosenIntoView } from './chosen_in_sight';

interface CountTab<Value> {
  /**
   * Also the React key, so it must be unique within the bar.
   */
  value: Value;
  label: string;
  count: number;
}

interface CountTabBarProps<Value> {
  tabs: readonly CountTab<Value>[];
  selected: Value;
  /**
   * Also called for the tab that is already selected; such a tap merely gives no vibration.
   */
  onSelected: (value: Value) => void;
}

/** Tabs for the states of a work list, with the number of entries in each. */
export const CountTabBar = <Value extends string | number>({
  tabs,
  selected,
  onSelected,
}: CountTabBarProps<Value>) => (
  <div
    ref={useScrollChosenIntoView(selected)}
    className="no-scrollbar relative -my-5 flex shrink-0 gap-8 overflow-x-auto px-16 py-5"
  >
    {tabs.map(({ value, label, count }) => {
      const isSelected = value === selected;
      // The `after` layer extends the tap area above and below the tab. The row's vertical padding
      // makes room for it, as a scrolling row clips what sticks out, and the negative margin takes
      // that room back from the layout.
      return (
        <Tappable
          key={value}
          aria-pressed={isSelected}
          label={count > 0 ? `${label}，${count} 个` : label}
          onTap={() => onSelected(value)}
          quiet={isSelected}
          className={`flex min-h-34 shrink-0 items-center gap-5 whitespace-nowrap rounded-[11px] bg-surface px-12 text-12 font-extrabold inset-ring inset-ring-border after:absolute after:inset-x-0 after:-inset-y-5 ${brandFill(isSelected)}`}
        >
          {label}
          {count > 0 && (
            <span
              className={`rounded-full px-5 py-1 text-10 font-black leading-[1.3] tabular-nums ${
                isSelected ? 'bg-white/24' : 'bg-accent-tint text-accent'
              }`}
            >
              {count}
            </span>
          )}
        </Tappable>
      );
    })}
  </div>
);
