import { followReducedMotion } from '../theme/motion_preference';

const LOOP_MS = 14_000;
const STEPS = 56;
/** The length of the rotating layer relative to its gradient, so that its ends stay outside the view. */
const OVERHANG = 8;

const { sin, cos, atan2, hypot, PI } = Math;

/**
 * Plays one rotation in a loop; `at` returns the transform for an angle. Always returns a cleanup function,
 * because React would otherwise call the `ref` again with null.
 */
function playTurn(element: HTMLElement, at: (angle: number) => string) {
  element.style.transform = at(0);
  const keyframes = Array.from({ length: STEPS + 1 }, (_, step) => ({
    transform: at((2 * PI * step) / STEPS),
  }));
  const animation = element.animate?.(keyframes, { duration: LOOP_MS, iterations: Number.POSITIVE_INFINITY });
  if (!animation) return () => {};
  const unfollow = followReducedMotion((isStill) => {
    if (isStill) return animation.cancel();
    animation.play();
    // All animations share a start time, so that the colours continue from one page to the next.
    animation.startTime = 0;
  });
  return () => {
    unfollow();
    animation.cancel();
  };
}

/** The gradient runs between two opposite points that circle the centre, halfway to the edges. */
function turnGradient(layer: HTMLDivElement) {
  const { clientWidth: width, clientHeight: height } = layer.parentElement!;
  return playTurn(layer, (angle) => {
    const [x, y] = [cos(angle), sin(angle)];
    const length = hypot(x * width, y * height) / 2;
    const slant = atan2(x * y * (height - width), x * x * width + y * y * height);
    return `rotate(${angle + PI + slant}rad) scaleX(${(length * OVERHANG) / layer.clientWidth})`;
  });
}

const drift = (x: (angle: number) => number, y: (angle: number) => number) => (glow: HTMLDivElement) =>
  playTurn(glow, (angle) => `translate(${x(angle)}px, ${y(angle)}px)`);

const driftViolet = drift(
  (angle) => 60 * sin(angle),
  (angle) => 40 * cos(angle),
);
const driftCyan = drift(
  (angle) => -80 * cos(angle + 1.5),
  (angle) => 50 * sin(angle + 1.5),
);
const driftPink = drift(
  (angle) => -70 * sin(angle + 3),
  (angle) => -50 * cos(angle + 3),
);

const glow = 'absolute rounded-full bg-[radial-gradient(closest-side,var(--glow),transparent)]';

/** The slowly moving colours behind the sign-in and security forms. Fills its parent. */
export const FormBackdrop = () => (
  <div aria-hidden className="pointer-events-none absolute inset-0 overflow-hidden">
    <div
      ref={turnGradient}
      className="absolute top-1/2 left-1/2 -mt-[100vmax] -ml-[100vmax] size-[200vmax] bg-linear-[90deg,#d9d4ff_43.75%,#f3ebff,#dcf0ff_56.25%] dark:bg-linear-[90deg,#0e0b1f_43.75%,#1a0e36,#0a1620_56.25%]"
    />
    <div
      ref={driftViolet}
      className={`${glow} -top-60 -left-80 size-340 [--glow:--alpha(var(--color-brand)/35%)] dark:[--glow:#9b8aff59]`}
    />
    <div
      ref={driftCyan}
      className={`${glow} top-200 -right-100 size-300 [--glow:#06b6d440] dark:[--glow:#22d3ee40]`}
    />
    <div
      ref={driftPink}
      className={`${glow} -right-60 -bottom-80 size-280 [--glow:#ff6b9d38] dark:[--glow:#fb718538]`}
    />
    <div className="absolute inset-0 bg-linear-[#0000000f,transparent,#00000014] dark:bg-linear-[#00000033,transparent,#0000004d]" />
  </div>
);
