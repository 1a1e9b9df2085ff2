import { callShell } from './host_channels';

const MILLISECONDS = { light: 10, medium: 20, notice: 200 };

/** A short vibration for a tap, or a longer one that is felt in a pocket. */
export function vibrate(strength: keyof typeof MILLISECONDS) {
  const { navigator } = globalThis;
  if (navigator?.vibrate) navigator.vibrate(MILLISECONDS[strength]);
  else callShell('kelvaro/haptics', 'vibrate', { strength }).catch(() => undefined);
}
