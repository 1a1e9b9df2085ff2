import type { ReactNode } from 'react';

interface HeroBackdropProps {
  top: string;
  bottom: string;
  /** Decorations. Sizes in percent grow with the backdrop when the page is pulled down. */
  children: ReactNode;
}

/** The dark header of the member pages. The content below starts with a rounded edge. */
export const HeroBackdrop = ({ top, bottom, children }: HeroBackdropProps) => (
  <div
    aria-hidden="true"
    className="absolute inset-0 overflow-hidden"
    style={{ backgroundImage: `linear-gradient(${top}, ${bottom})` }}
  >
    {children}
    <div className="absolute inset-x-0 bottom-0 h-32 rounded-t-[20px] bg-page-background" />
  </div>
);
