import { type ComponentProps, useRef } from 'react';
import { useFirstAppearance } from '@/ui_kit/motion/first_appearance';
import { rise } from '@/ui_kit/motion/rise';

const LAST_PLACE = 8;
const DELAY_MS = 40;

/** Animates a new row into its place. Rows further down start later. */
export function EntranceReveal({ animate, ...rest }: ComponentProps<'div'> & { animate: boolean }) {
  const element = useRef<HTMLDivElement>(null);
  useFirstAppearance(() => {
    if (!animate) return;
    const { top, height } = element.current!.getBoundingClientRect();
    if (!height || top < 0 || top > innerHeight) return;
    const place = Math.min(Math.floor(top / height), LAST_PLACE);
    rise(element.current, {
      from: 14,
      duration: 420,
      delay: place * DELAY_MS,
      easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
    });
  });
  return <div ref={element} {...rest} />;
}
