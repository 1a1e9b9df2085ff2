/**
 * The look of an option: tinted, or filled with the brand gradient when selected. Gradients cannot be
 * animated, so it is a layer that fades in. `[--chosen:…]` sets another fill.
 */
export const brandFill = (isSelected: boolean) =>
  `relative isolate before:absolute before:inset-0 before:-z-1 before:rounded-[inherit] before:[background:var(--chosen,var(--background-image-brand-gradient))] before:transition-opacity ${
    isSelected ? 'text-white' : 'text-secondary before:opacity-0'
  }`;
