import type { CSSProperties, ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';

interface ChoiceTilesProps<Value> {
  options: readonly {
    value: Value;
    label: string;
    /** A CSS colour. */
    accent: string;
    leading?: (isSelected: boolean) => ReactNode;
  }[];
  selected: Value;
  onSelected: (value: Value) => void;
}

/** Two options side by side. */
export const ChoiceTiles = <Value extends string | boolean>({
  options,
  selected,
  onSelected,
}: ChoiceTilesProps<Value>) => (
  <div className="flex gap-4 rounded-16 border bg-surface p-4">
    {options.map(({ value, label, accent, leading }) => {
      const isSelected = value === selected;
      return (
        <Tappable
          key={label}
          aria-pressed={isSelected}
          quiet={isSelected}
          onTap={() => onSelected(value)}
          style={{ '--accent': accent } as CSSProperties}
          className={`tap flex min-h-36 flex-1 items-center justify-center gap-8 rounded-12 text-13 font-bold transition-[background-color,color,opacity] ${
            isSelected ? 'bg-(--accent) text-white' : 'text-secondary'
          }`}
        >
          {leading?.(isSelected)}
          {label}
        </Tappable>
      );
    })}
  </div>
);
