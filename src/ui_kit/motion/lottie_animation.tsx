import { useEffect, useRef } from 'react';
import { followReducedMotion } from '../theme/motion_preference';

interface LottieAnimationProps {
  /** The address of the animation's JSON. */
  src: string;
  className?: string;
}

/** Delays loading the player, which is large. Most loading indicators disappear sooner. */
const START_DELAY_MS = 150;

/** Plays an animation in a loop. It is paused if the user prefers reduced motion. */
export function LottieAnimation({ src, className }: LottieAnimationProps) {
  const container = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let isUnmounted = false;
    let release = () => {};
    const start = async () => {
      const { default: player } = await import('lottie-web/build/player/lottie_light');
      const box = container.current;
      if (isUnmounted || !box) return;
      const [oldCopy] = box.children;
      const animation = player.loadAnimation({
        container: box,
        renderer: 'svg',
        path: src,
        loop: true,
        autoplay: false,
      });
      const unfollow = followReducedMotion((isReduced) => {
        // Seeking before the animation has loaded would leave it blank.
        if (isReduced) animation.pause();
        else animation.play();
      });
      animation.addEventListener('config_ready', () => oldCopy?.remove());
      release = () => {
        // When a covered page returns, it shows this copy until the player has loaded again.
        const copy = box.firstElementChild?.cloneNode(true);
        unfollow();
        animation.destroy();
        if (copy) box.append(copy);
      };
    };
    // Decorative, so a failed load is ignored.
    const timer = setTimeout(() => start().catch(() => {}), START_DELAY_MS);
    return () => {
      isUnmounted = true;
      clearTimeout(timer);
      release();
    };
  }, [src]);

  return <div ref={container} aria-hidden="true" className={className} />;
}
