import { observable } from 'mobx';
import { onHostCall } from './host_channels';

export type LifecycleState = 'resumed' | 'inactive' | 'paused' | 'hidden' | 'detached';

const visibleState = (): LifecycleState =>
  globalThis.document?.visibilityState === 'hidden' ? 'paused' : 'resumed';

/** Whether the app is in front. A browser only tells "resumed", "paused" and "detached". */
export const lifecycle = observable({ state: visibleState() });

globalThis.document?.addEventListener('visibilitychange', () => {
  lifecycle.state = visibleState();
});
globalThis.window?.addEventListener('pagehide', () => {
  lifecycle.state = 'detached';
});
onHostCall('kelvaro/lifecycle', 'onStateChanged', (state) => {
  lifecycle.state = state as LifecycleState;
});
