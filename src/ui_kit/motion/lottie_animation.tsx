import { useEffect, useRef } from 'react';
import { followReducedMotion } from '../theme/motion_preference';

interface LottieAnimationProps {
  /** Address of the animation's JSON. */
  src: string;
  className?: string;
}

/** A waiting sign is often gone by then, and the player is large. */
const PATIENCE_MS = 150;

/** Plays a drawn animation without end, but holds it still while the phone asks for less motion. */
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
        // Before it has loaded, a jump to the first frame would leave it blank.
        if (isStill) animation.pause();
        else animation.play();
      });
      animation.addEventListener('config_ready', () => still?.remove());
      release = () => {
        // A page that was covered shows this picture until the player is back.
        const picture = box.firstElementChild?.cloneNode(true);
        unfollow();
        animation.destroy();
        if (picture) box.append(picture);
      };
    };
    // It is only decoration: without the player its place stays empty.
    const timer = setTimeout(() => start().catch(() => {}), PATIENCE_MS);
    return () => {
      gone = true;
      clearTimeout(timer);
      release();
    };
  }, [src]);

  return <div ref={place} aria-hidden="true" className={className} />;
}
