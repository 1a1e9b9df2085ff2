import type { CSSProperties, ReactNode } from 'react';
import type { Icon } from '../theme/icon';
import { Tappable } from './tappable';

interface GlassSurfaceProps {
  children: ReactNode;
  /** How strongly what lies behind is blurred; 0 leaves it as it is. */
  blur: number;
  /** Corners, shadow and layout. */
  className?: string;
  /** Over pictures it looks the same in both themes. */
  overMedia?: boolean;
}

const PAGE_GLASS = 'border-black/8 bg-white/36 dark:border-white/16 dark:bg-white/10';
const MEDIA_GLASS = 'border-white/16 bg-white/10';

/** Frosted glass: blurs what lies behind it. */
export const GlassSurface = ({ children, blur, className = '', overMedia = false }: GlassSurfaceProps) => {
  const backdropFilter = blur > 0 ? `blur(${blur}px)` : undefined;
  // iPhones before iOS 18 know only the prefixed name.
  const style: CSSProperties = { backdropFilter, WebkitBackdropFilter: backdropFilter };
  return (
    <div
      className={`overflow-hidden border ${overMedia ? MEDIA_GLASS : PAGE_GLASS} ${className}`}
      style={style}
    >
      {children}
    </div>
  );
};

interface GlassIconButtonProps {
  icon: Icon;
  label: string;
  onTap: () => void;
  size: number;
  iconSize: number;
  blur?: number;
  overMedia?: boolean;
}

/** Takes taps in its whole square, not only in the circle. */
export const GlassIconButton = ({
  icon: Drawing,
  label,
  onTap,
  size,
  iconSize,
  blur = 18,
  overMedia = false,
}: GlassIconButtonProps) => (
  <Tappable
    label={label}
    onTap={onTap}
    className={`tap shrink-0 ${overMedia ? 'text-white' : 'text-primary'}`}
    style={{ width: size, height: size }}
  >
    <GlassSurface
      blur={blur}
      overMedia={overMedia}
      className="flex size-full items-center justify-center rounded-full"
    >
      <Drawing width={iconSize} height={iconSize} />
    </GlassSurface>
  </Tappable>
);

interface MediaOverlayButtonProps {
  icon: Icon;
  label: string;
  onTap: () => void;
  /** False once the page's own colour has taken the picture's place. */
  overMedia?: boolean;
}

/** The round buttons over covers. */
export const MediaOverlayButton = ({ overMedia = true, ...props }: MediaOverlayButtonProps) => (
  <GlassIconButton {...props} size={36} iconSize={17} blur={16} overMedia={overMedia} />
);
