import type { ComponentType, SVGProps } from 'react';

/** An icon from `~icons/ic/…`. Set its size with classes such as `size-20`; it takes the text colour. */
export type Icon = ComponentType<SVGProps<SVGSVGElement>>;
