/**
 * Reserves the lower right corner of a card for the time of its message. The width of a card depends on its content, up
 * to `--narrow-width`.
 */
export const MetaRoom = ({ className = '' }: { className?: string }) => (
  <span aria-hidden="true" className={`h-[0.9rem] w-[calc(var(--meta-width)+10px)] shrink-0 ${className}`} />
);
