import type { ReactNode } from 'react';

interface HeroBackdropProps {
  top: string;
  bottom: string;
  /** Lights that stand in it. Sizes in percent grow with the backdrop when the page is pulled. */
  children: ReactNode;
}

/** The dark head of a page about the user's own standing. The page begins with a rounded edge at its foot. */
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
