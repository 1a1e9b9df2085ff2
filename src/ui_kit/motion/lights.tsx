import './motion.css';
import type { CSSProperties, ReactNode } from 'react';

/** A light that crosses the box it stands in again and again. The box must be `relative`. */
export const AnimatedOverlay = ({ period = 3200 }: { period?: number }) => (
  <span aria-hidden="true" className="light-sweep" style={{ '--period': `${period}ms` } as CSSProperties} />
);

interface ShimmerMaskProps {
  /** An icon or a picture with a clear ground. */
  children: ReactNode;
  size: number;
  active: boolean;
}

/** Runs a glint over a drawing, along its own shape. */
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
  /** Its place in the box around it. */
  className: string;
  opacity?: number;
  /** Where in its cycle it starts, from 0 to 1, so that neighbours do not breathe alike. */
  phase?: number;
  /** A full disc with a blurred rim, in place of one that fades from its centre. */
  blur?: number;
}

const ORB_CYCLE_SECONDS = 8;

/** A soft light that breathes behind the content. */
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
  /** The diameter of what it surrounds. */
  size: number;
  active: boolean;
}

/** A glowing ring around an avatar; a plain hairline while it is not active. */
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
