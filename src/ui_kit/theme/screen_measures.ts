/** How much larger than usual the phone shows texts. They are in rem, so the root's size tells. */
export const textScale = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;

/** What the phone keeps for itself at one end of the screen, in pixels, for those whom no style can tell. */
export function safeArea(end: 'top' | 'bottom'): number {
  const probe = document.createElement('div');
  probe.style.height = `env(safe-area-inset-${end}, 0px)`;
  probe.style.position = 'fixed';
  document.body.append(probe);
  const { height } = probe.getBoundingClientRect();
  probe.remove();
  return height;
}
