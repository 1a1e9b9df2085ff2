import { useLayoutEffect, useRef } from 'react';
import { Tappable } from '../basics/tappable';
import { lightHaptic } from '../theme/haptics';

const ITEM_HEIGHT = 44;
export const WHEEL_HEIGHT = 192;
const RADIUS = (1.35 * WHEEL_HEIGHT) / 2;

interface WheelColumnProps {
  /** For screen readers. */
  name: string;
  labels: readonly string[];
  selectedIndex: number;
  onSelected: (index: number) => void;
}

/** Positions the visible items on a cylinder that turns with the scroll position. */
function bend(wheel: HTMLElement) {
  const centre = wheel.scrollTop / ITEM_HEIGHT;
  for (const [index, item] of [...wheel.children].entries()) {
    const away = (index - centre) * ITEM_HEIGHT;
    const angle = away / RADIUS;
    const isInSight = Math.abs(angle) < Math.PI / 2;
    const { style } = item as HTMLElement;
    style.visibility = isInSight ? '' : 'hidden';
    if (!isInSight) continue;
    const [y, z] = [RADIUS * Math.sin(angle) - away, RADIUS * (Math.cos(angle) - 1)];
    style.transform = `perspective(333px) translate3d(0, ${y}px, ${z}px) rotateX(${-angle}rad)`;
  }
}

/** A column of a wheel picker. It scrolls natively, with momentum and keyboard support. */
export function WheelColumn({ name, labels, selectedIndex, onSelected }: WheelColumnProps) {
  const wheel = useRef<HTMLDivElement>(null);
  const reported = useRef(-1);
  const count = labels.length;

  // The owner may select another item than the wheel did, for example if the month has no such day.
  useLayoutEffect(() => {
    if (!wheel.current) return;
    if (reported.current !== selectedIndex) wheel.current.scrollTop = selectedIndex * ITEM_HEIGHT;
    reported.current = selectedIndex;
    bend(wheel.current);
  });

  const turn = () => {
    if (!wheel.current) return;
    bend(wheel.current);
    const index = Math.min(count - 1, Math.max(0, Math.round(wheel.current.scrollTop / ITEM_HEIGHT)));
    if (index === reported.current) return;
    reported.current = index;
    lightHaptic();
    onSelected(index);
  };
  const turnTo = (index: number) => wheel.current?.scrollTo({ top: index * ITEM_HEIGHT, behavior: 'smooth' });

  return (
    <div
      ref={wheel}
      role="listbox"
      aria-label={name}
      tabIndex={0}
      className="no-scrollbar h-full min-w-0 flex-1 snap-y snap-mandatory overflow-y-auto overscroll-contain py-74 outline-none select-none"
      onScroll={turn}
    >
      {labels.map((label, index) => (
        <Tappable
          key={label}
          role="option"
          tabIndex={-1}
          aria-selected={index === selectedIndex}
          press="none"
          quiet
          className={`flex h-44 w-full snap-center items-center justify-center transition-[font-size,color] duration-120 ${
            index === selectedIndex ? 'text-15 font-black' : 'text-12 font-medium text-tertiary'
          }`}
          onTap={() => turnTo(index)}
        >
          {label}
        </Tappable>
      ))}
    </div>
  );
}
