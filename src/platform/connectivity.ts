import { observable, observableRef } from 'mobx';
import { type ConnectionKind, onHostCall } from './host_channels';

/** Only some browsers report the type of a connection. Others have "other". */
type NetworkInformation = EventTarget & { type?: string };
const information = () =>
  (globalThis.navigator as { connection?: NetworkInformation } | undefined)?.connection;

const KINDS: Record<string, ConnectionKind> = {
  wifi: 'wifi',
  cellular: 'mobile',
  ethernet: 'ethernet',
  bluetooth: 'bluetooth',
};

function currentKinds(): ConnectionKind[] {
  if (globalThis.navigator?.onLine === false) return ['none'];
  return [KINDS[information()?.type ?? ''] ?? 'other'];
}

/** The device's connections. The list is replaced on every change. */
export const connectivity = observable({ kinds: currentKinds() }, { kinds: observableRef });

export const isConnected = () => connectivity.kinds.some((kind) => kind !== 'none');

function update() {
  connectivity.kinds = currentKinds();
}

globalThis.window?.addEventListener('online', update);
globalThis.window?.addEventListener('offline', update);
information()?.addEventListener('change', update);
onHostCall('kelvaro/connectivity', 'onChanged', (kinds) => {
  connectivity.kinds = kinds;
  return true;
});
