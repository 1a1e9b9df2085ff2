import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Tappable } from '../basics/tappable';
import type { Icon } from '../theme/icon';
import { textScale } from '../theme/screen_measures';
import { brandFill } from './brand_fill';

interface SegmentItem<Value> {
  value: Value;
  label: string;
  icon?: Icon;
}

interface SegmentedTabsProps<Value> {
  items: readonly SegmentItem<Value>[];
  selectedValue: Value;
  onSelected: (value: Value) => void;
  /** Shown after the last tab. */
  trailing?: ReactNode;
}

/** Narrower tabs have no room for a picture beside the label. */
const MIN_TAB_WIDTH_WITH_PICTURE = 76;
/** With larger text than this, the picture is left out too. */
const MAX_TEXT_SCALE_WITH_PICTURE = 15 / 13;

function useIsCompact(tabCount: number) {
  const row = useRef<HTMLDivElement>(null);
  const [isCompact, setIsCompact] = useState(false);
  useLayoutEffect(() => {
    const element = row.current!;
    const measure = () =>
      setIsCompact(
        element.clientWidth < MIN_TAB_WIDTH_WITH_PICTURE * tabCount ||
          textScale() > MAX_TEXT_SCALE_WITH_PICTURE,
      );
    measure();
    const watch = new ResizeObserver(measure);
    watch.observe(element);
    return () => watch.disconnect();
  }, [tabCount]);
  return { row, isCompact };
}

/** Tabs of equal width that switch a list between a few views. */
export function SegmentedTabs<Value extends string | number>({
  items,
  selectedValue,
  onSelected,
  trailing,
}: SegmentedTabsProps<Value>) {
  const { row, isCompact } = useIsCompact(items.length);
  const hasIcons = !isCompact && items.some(({ icon }) => icon);
  return (
    <div ref={row} className="flex items-center gap-4">
      <div className={`flex min-w-0 flex-1 ${isCompact ? 'flex-wrap gap-4' : 'gap-8'}`}>
        {items.map(({ value, label, icon: Drawing }) => (
          <Tappable
            key={value}
            aria-pressed={value === selectedValue}
            onTap={() => onSelected(value)}
            quiet={value === selectedValue}
            className={`flex min-h-34 min-w-0 ${isCompact ? 'flex-auto' : 'flex-1'} items-center justify-center gap-4 rounded-12 bg-accent-tint px-4 text-13 font-semibold after:absolute after:inset-x-0 after:-inset-y-5 ${brandFill(value === selectedValue)}`}
          >
            {hasIcons && (Drawing ? <Drawing className="size-14 shrink-0" /> : <span className="size-14" />)}
            <span className="truncate">{label}</span>
          </Tappable>
        ))}
      </div>
      {trailing}
    </div>
  );
}

interface PillTabProps {
  label: string;
  selected: boolean;
  onTap: () => void;
}

/** One half of a two-way switch. The row around it draws the track. */
export const PillTab = ({ label, selected, onTap }: PillTabProps) => (
  <Tappable
    aria-pressed={selected}
    onTap={onTap}
    quiet={selected}
    className={`min-w-0 flex-1 truncate rounded-full py-8 text-13 ${
      selected
        ? 'bg-surface font-extrabold text-primary shadow-[0_1px_6px_#0000000f] dark:shadow-[0_1px_6px_#0000003d]'
        : 'font-semibold text-tertiary'
    }`}
  >
    {label}
  </Tappable>
);
