/**
 * Keeps the lower right corner of a card free for the time of its message, which lies there. A card is as wide
 * as it likes, up to `--narrow-width`.
 */
export const MetaRoom = ({ className = '' }: { className?: string }) => (
  <span aria-hidden="true" className={`h-[0.9rem] w-[calc(var(--meta-width)+10px)] shrink-0 ${className}`} />
);
