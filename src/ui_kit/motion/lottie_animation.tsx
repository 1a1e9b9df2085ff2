import { useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

interface LottieAnimationProps {
  /** Address of the animation's JSON. */
  src: string;
  className?: string;
}

/** Plays a drawn animation without end, or shows its first frame when the phone asks for less motion. */
export function LottieAnimation({ src, className }: LottieAnimationProps) {
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let gone = false;
    let release = () => {};
    const start = async () => {
      const { default: player } = await import('lottie-web/build/player/lottie_light');
      if (gone || !place.current) return;
      const isStill = prefersReducedMotion();
      const animation = player.loadAnimation({
        container: place.current,
        renderer: 'svg',
        path: src,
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
  }, [src]);

  return <div ref={place} aria-hidden="true" className={className} />;
}
