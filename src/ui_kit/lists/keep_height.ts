/**
 * Call this before the content of an element changes. It keeps the element high enough that a shorter content does
 * not change the scroll position.
 */
export function keepHeight(element: HTMLElement) {
  const scroller = element.closest('.scroll-y');
  if (!scroller) return;
  const below = scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
  element.style.minHeight = `${Math.max(0, element.offsetHeight - below)}px`;
}
