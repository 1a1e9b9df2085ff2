/**
 * On iPhones the keyboard lies over the page and takes no room from it. The style sheet keeps the app above
 * `--keyboard-height`; where the page shrinks by itself, that stays 0.
 */
export function makeRoomForKeyboard() {
  const { visualViewport: visible } = window;
  if (!visible) return;
  const measure = () => {
    const covered = visible.scale > 1 ? 0 : Math.max(0, innerHeight - visible.height - visible.offsetTop);
    document.documentElement.style.setProperty('--keyboard-height', `${Math.round(covered)}px`);
  };
  visible.addEventListener('resize', measure);
  visible.addEventListener('scroll', measure);
}
