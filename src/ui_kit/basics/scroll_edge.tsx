/** Placed below a fixed bar: content fades out when it scrolls under the bar. */
export const ScrollEdge = () => (
  <div aria-hidden="true" className="relative z-1">
    <div className="pointer-events-none absolute inset-x-0 h-8 bg-linear-to-b from-page-background to-transparent" />
  </div>
);
