/** Stands under a fixed bar: what scrolls beneath it fades out instead of being cut off. */
export const ScrollEdge = () => (
  <div aria-hidden="true" className="relative z-1">
    <div className="pointer-events-none absolute inset-x-0 h-8 bg-linear-to-b from-page-background to-transparent" />
  </div>
);
