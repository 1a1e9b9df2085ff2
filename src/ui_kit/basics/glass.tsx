import type { CSSProperties, ReactNode } from 'react';
import type { Icon } from '../theme/icon';
import { Tappable } from './tappable';

interface GlassSurfaceProps {
  children: ReactNode;
  /** The blur of the background in pixels, 0 for none. */
  blur: number;
  className?: string;
  /** For use over pictures, where both themes look the same. */
  overMedia?: boolean;
}

const PAGE_GLASS =
  'border-black/8 bg-white/36 dark:border-white/16 dark:bg-white/10 on-picture:bg-surface/72';
/**
 * Shows white icons also on white pictures. A darkening `backdropFilter` would not do: it has no effect while the
 * button is pressed and so translucent.
 */
const MEDIA_GLASS = 'border-white/16 bg-[#282828]/50';

/** Frosted glass. */
export const GlassSurface = ({ children, blur, className = '', overMedia = false }: GlassSurfaceProps) => {
  const backdropFilter = blur > 0 ? `blur(${blur}px)` : undefined;
  // Safari before 18 needs the prefix.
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

/** The whole square can be tapped, not only the circle. */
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
  /** False once the page's own colour has replaced the picture. */
  overMedia?: boolean;
}

/** The round buttons on covers. */
export const MediaOverlayButton = ({ overMedia = true, ...props }: MediaOverlayButtonProps) => (
  <GlassIconButton {...props} size={36} iconSize={17} blur={16} overMedia={overMedia} />
);
