import { useEffect, useRef } from 'react';
import { followReducedMotion } from '../theme/motion_preference';

interface LottieAnimationProps {
  /** The address of the animation's JSON. */
  src: string;
  className?: string;
}

/** The player is large, and loading indicators are often gone before this delay. */
const START_DELAY_MS = 150;

/** Plays an animation in a loop. It is paused if the user prefers reduced motion. */
export function LottieAnimation({ src, className }: LottieAnimationProps) {
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let gone = false;
    let release = () => {};
    const start = async () => {
      const { default: player } = await import('lottie-web/build/player/lottie_light');
      const box = place.current;
      if (gone || !box) return;
      const [still] = box.children;
      const animation = player.loadAnimation({
        container: box,
        renderer: 'svg',
        path: src,
        loop: true,
        autoplay: false,
      });
      const unfollow = followReducedMotion((isStill) => {
        // Seeking before the animation has loaded would leave it blank.
        if (isStill) animation.pause();
        else animation.play();
      });
      animation.addEventListener('config_ready', () => still?.remove());
      release = () => {
        // After being covered, a page shows this copy until the player has loaded again.
        const picture = box.firstElementChild?.cloneNode(true);
        unfollow();
        animation.destroy();
        if (picture) box.append(picture);
      };
    };
    // Decorative, so a failed load is ignored.
    const timer = setTimeout(() => start().catch(() => {}), START_DELAY_MS);
    return () => {
      gone = true;
      clearTimeout(timer);
      release();
    };
  }, [src]);

  return <div ref={place} aria-hidden="true" className={className} />;
}
