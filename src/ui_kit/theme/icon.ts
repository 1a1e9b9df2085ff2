import type { ComponentType, SVGProps } from 'react';

/** A drawing from `~icons/ic/…`; size it with `size-20` and the like, it takes the colour of the text. */
export type Icon = ComponentType<SVGProps<SVGSVGElement>>;
