import { observable } from 'mobx';
import { type LifecycleState, onHostCall } from './host_channels';

const visibleState = (): LifecycleState =>
  globalThis.document?.visibilityState === 'hidden' ? 'paused' : 'resumed';

/** Whether the app is in the foreground. Browsers only report "resumed", "paused" and "detached". */
export const lifecycle = observable({ state: visibleState() });

globalThis.document?.addEventListener('visibilitychange', () => {
  lifecycle.state = visibleState();
});
globalThis.window?.addEventListener('pagehide', () => {
  lifecycle.state = 'detached';
});
onHostCall('kelvaro/lifecycle', 'onStateChanged', (state) => {
  lifecycle.state = state;
  return true;
});
