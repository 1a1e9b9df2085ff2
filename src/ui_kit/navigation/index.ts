export { FaultBoundary } from './fault_boundary';
export { followHistory, loadAnew } from './history';
export { KeptPart } from './kept_part';
export { useBack, useLayer } from './layer_context';
export { LayerStackView } from './layer_stack_view';
export { push, pushWhenReady, replaceAll, whenReady } from './opening';
export { namePages, type Page, type PageView, page, preload } from './page';
export { back, backToFirst, holdBack, isOpenAboveFirst, isOpenFor, markPlace, stay } from './stack';
