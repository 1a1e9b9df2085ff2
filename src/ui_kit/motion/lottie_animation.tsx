import { useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';
import { fetchRecolored, type Recolor } from './lottie_colors';

interface LottieAnimationProps {
  /** Address of the animation's JSON. */
  src: string;
  /** Other colours for its parts. Give the same function each time, or the animation starts anew. */
  recolor?: Recolor;
  className?: string;
}

/** Plays a drawn animation without end, or shows its first frame when the phone asks for less motion. */
export function LottieAnimation({ src, recolor, className }: LottieAnimationProps) {
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let gone = false;
    let release = () => {};
    const start = async () => {
      const { default: player } = await import('lottie-web/build/player/lottie_light');
      const drawing = recolor ? { animationData: await fetchRecolored(src, recolor) } : { path: src };
      if (gone || !place.current) return;
      const isStill = prefersReducedMotion();
      const animation = player.loadAnimation({
        container: place.current,
        renderer: 'svg',
        ...drawing,
        loop: !isStill,
        autoplay: !isStill,
      });
      release = () => animation.destroy();
    };
    // It is only decoration: without the player its place stays empty.
    start().catch(() => {});
    return () => {
      gone = true;
      release();
    };
  }, [src, recolor]);

  return <div ref={place} aria-hidden="true" className={className} />;
}
