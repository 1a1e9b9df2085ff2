/*
 * Renders the open tabs as a row of chips that scrolls sideways. Taps only call the screen, whose
 * observable state then re-renders the strip, and a chip that becomes current scrolls itself into
 * view.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import CloseIcon from '~icons/ic/round-close';
import type { WebContainerScreen } from './web_container_screen';
import type { WebTab } from './web_tab';

interface TabStripProps {
  screen: WebContainerScreen;
}

export const TabStrip = observer(({ screen }: TabStripProps) => (
  <nav className="no-scrollbar flex h-40 shrink-0 gap-6 overflow-x-auto px-10 py-4">
    {screen.tabs.map((tab) => (
      <TabChip key={tab.key} tab={tab} screen={screen} />
    ))}
  </nav>
));

/**
 * An observer of its own, so that a changed title re-renders this chip and not the whole strip.
 */
const TabChip = observer(({ tab, screen }: TabStripProps & { tab: WebTab }) => {
  const isCurrent = tab === screen.current;
  const chip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Depends on `isCurrent` alone, so a new title does not move the strip. `nearest` scrolls no
    // further than needed and leaves a chip that is fully visible where it is.
    if (isCurrent) chip.current?.scrollIntoView({ inline: 'nearest', block: 'nearest', behavior: 'smooth' });
  }, [isCurrent]);
  const title = screen.titleOf(tab);
  const colours = isCurrent ? 'border-accent bg-accent-tint text-accent' : 'bg-surface text-secondary';
  return (
    <div
      ref={chip}
      className={`flex max-w-180 min-w-100 shrink-0 items-center rounded-12 border ps-12 ${colours}`}
    >
      <Tappable
        aria-current={isCurrent ? 'page' : undefined}
        onTap={() => screen.select(tab)}
        className="h-full min-w-0 grow truncate text-start text-11 font-bold"
      >
        {title}
      </Tappable>
      <Tappable
        label={`关闭${title}`}
        onTap={() => screen.closeTab(tab)}
        className="flex h-full w-34 shrink-0 items-center justify-center text-tertiary"
      >
        <CloseIcon className="size-15" />
      </Tappable>
    </div>
  );
});
