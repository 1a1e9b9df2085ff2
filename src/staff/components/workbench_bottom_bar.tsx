import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';

interface WorkbenchBottomBarProps<Tab> {
  items: readonly { tab: Tab; label: string; icon: Icon }[];
  current: Tab;
  onSelected: (tab: Tab) => void;
}

/** Switches between the parts of a workbench. */
export const WorkbenchBottomBar = <Tab extends string | number>({
  items,
  current,
  onSelected,
}: WorkbenchBottomBarProps<Tab>) => (
  <nav className="flex shrink-0 gap-8 border-t bg-surface px-18 pt-7 pb-[calc(env(safe-area-inset-bottom,0px)+7px)]">
    {items.map(({ tab, label, icon: Drawing }) => {
      const isCurrent = tab === current;
      return (
        <Tappable
          key={tab}
          aria-pressed={isCurrent}
          quiet={isCurrent}
          press="none"
          onTap={() => onSelected(tab)}
          className={`flex min-h-46 flex-1 flex-col items-center justify-center gap-2 rounded-14 text-10 font-bold transition-colors ${
            isCurrent ? 'bg-accent-tint text-accent' : 'text-secondary'
          }`}
        >
          <Drawing className="size-21" />
          {label}
        </Tappable>
      );
    })}
  </nav>
);
