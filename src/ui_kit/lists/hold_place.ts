/**
 * Call it before the content of an element changes: the element stays high enough that a shorter content does
 * not let the page scroll back, away from the finger.
 */
export function holdPlace(element: HTMLElement) {
  const scroller = element.closest('.scroll-y');
  if (!scroller) return;
  const below = scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
  element.style.minHeight = `${Math.max(0, element.offsetHeight - below)}px`;
}
