import './motion.css';
import type { CSSProperties, ReactNode } from 'react';

/** A light that repeatedly crosses its parent, which must be `relative`. */
export const AnimatedOverlay = ({ period = 3200 }: { period?: number }) => (
  <span aria-hidden="true" className="light-sweep" style={{ '--period': `${period}ms` } as CSSProperties} />
);

interface ShimmerMaskProps {
  /** An icon or a picture with a transparent background. */
  children: ReactNode;
  size: number;
  active: boolean;
}

/** Runs a light over an icon or picture, within its shape. */
export const ShimmerMask = ({ children, size, active }: ShimmerMaskProps) => (
  <span className="relative inline-flex shrink-0 overflow-clip" style={{ width: size, height: size }}>
    {children}
    {active && (
      <span aria-hidden="true" className="glint pointer-events-none absolute inset-0">
        <span className="flex size-full">{children}</span>
      </span>
    )}
  </span>
);

interface GlowOrbProps {
  color: string;
  diameter: number;
  /** The position in the parent. */
  className: string;
  opacity?: number;
  /** The start within the cycle, from 0 to 1, so that several orbs are not in sync. */
  phase?: number;
  /** Draws a solid disc blurred by this many pixels instead of a gradient. */
  blur?: number;
}

const ORB_CYCLE_SECONDS = 8;

/** A soft pulsing light behind the content. */
export const GlowOrb = ({ color, diameter, className, opacity = 1, phase = 0, blur }: GlowOrbProps) => {
  const look: CSSProperties = blur
    ? { backgroundColor: color, filter: `blur(${blur}px)` }
    : { backgroundImage: `radial-gradient(closest-side, ${color}, transparent)` };
  const style = {
    ...look,
    '--glow': opacity,
    width: diameter,
    height: diameter,
    animationDelay: `${-phase * ORB_CYCLE_SECONDS}s`,
  };
  return (
    <div
      aria-hidden="true"
      className={`glow-orb absolute transition-colors duration-500 ${className}`}
      style={style}
    />
  );
};

interface AvatarRingProps {
  children: ReactNode;
  /** The diameter of the avatar. */
  size: number;
  active: boolean;
}

/** A glowing ring around an avatar, or a thin line while inactive. */
export const AvatarRing = ({ children, size, active }: AvatarRingProps) => (
  <div
    className="relative flex shrink-0 items-center justify-center"
    style={{ width: size + 14, height: size + 14 }}
  >
    {active && (
      <>
        <span className="avatar-ring absolute inset-2" />
        <span className="absolute inset-5 rounded-full bg-white" />
      </>
    )}
    <div
      className={`relative overflow-hidden rounded-full ${active ? '' : 'border'}`}
      style={{ width: size, height: size }}
    >
      {children}
    </div>
  </div>
);
