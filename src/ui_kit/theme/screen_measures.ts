/** The phone's text scale. Texts use rem, so it follows from the root's font size. */
export const textScale = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;

/** The safe area at one end of the screen in pixels, for code that cannot use CSS. */
export function safeArea(end: 'top' | 'bottom'): number {
  const probe = document.createElement('div');
  probe.style.height = `env(safe-area-inset-${end}, 0px)`;
  probe.style.position = 'fixed';
  document.body.append(probe);
  const { height } = probe.getBoundingClientRect();
  probe.remove();
  return height;
}
