import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { back } from '../navigation';
import type { Icon } from '../theme/icon';

export interface MenuItem {
  /** Returned when the item is chosen. */
  id: string;
  label: string;
  icon: Icon;
  destructive?: boolean;
}

export interface Size {
  width: number;
  height: number;
}

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

interface FloatingMenuProps<Spot> {
  /** Calculates the position from the menu's size. `safe` is the area that menus may use. */
  place: (menu: Size, safe: Box) => Spot;
  /** First rendered invisibly, without a spot, to measure the size. */
  children: (spot: Spot | undefined) => ReactNode;
}

/** A menu anywhere on the screen. It moves if its size changes. A tap outside closes it. */
export function FloatingMenu<Spot extends { left: number; top: number }>({
  place,
  children,
}: FloatingMenuProps<Spot>) {
  const safe = useRef<HTMLDivElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [measured, setMeasured] = useState<Size & { spot: Spot }>();
  const spot = measured?.spot;
  useLayoutEffect(() => {
    if (!safe.current || !menu.current) return;
    const { offsetWidth: width, offsetHeight: height } = menu.current;
    if (width === measured?.width && height === measured.height) return;
    setMeasured({ width, height, spot: place({ width, height }, safe.current.getBoundingClientRect()) });
  });
  return (
    <>
      <div className="absolute inset-0 bg-black/4" onClick={back} aria-hidden="true" />
      <div
        ref={safe}
        className="pointer-events-none absolute inset-x-8 top-[calc(8px+env(safe-area-inset-top,0px))] bottom-[calc(8px+env(safe-area-inset-bottom,0px))]"
      />
      <div
        ref={menu}
        role="menu"
        className={`absolute w-max max-w-[calc(100%-16px)] ${spot ? '' : 'invisible'}`}
        style={{ left: spot?.left, top: spot?.top }}
      >
        {children(spot)}
      </div>
    </>
  );
}
