/**
 * The look of one choice among several: a quiet tint, or the brand gradient once it is chosen. Gradients cannot
 * glide, so it lies on a layer of its own that fades. `[--chosen:…]` gives another fill.
 */
export const brandFill = (isSelected: boolean) =>
  `relative isolate before:absolute before:inset-0 before:-z-1 before:rounded-[inherit] before:[background:var(--chosen,var(--background-image-brand-gradient))] before:transition-opacity ${
    isSelected ? 'text-white' : 'text-secondary before:opacity-0'
  }`;
