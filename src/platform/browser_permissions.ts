import type { SystemPermission, SystemPermissionState } from './host_channels';

const QUERY_NAMES: Partial<Record<SystemPermission, string>> = {
  camera: 'camera',
  microphone: 'microphone',
  location: 'geolocation',
  notification: 'notifications',
};

/** Photos and files need no permission: the browser's picker returns only what the user chose. */
export async function checkSystemPermission(permission: SystemPermission): Promise<SystemPermissionState> {
  const name = QUERY_NAMES[permission];
  if (!name) return 'granted';
  const { state } = await navigator.permissions.query({ name: name as PermissionName });
  if (state === 'prompt' && allowedHere.has(permission)) return 'granted';
  // Once denied, the browser does not ask again.
  return ({ granted: 'granted', denied: 'permanentlyDenied', prompt: 'denied' } as const)[state];
}

/** Some browsers keep reporting "prompt" after the user has allowed access for this page. */
const allowedHere = new Set<SystemPermission>();

/** Browsers ask on first use, so each device is used for a moment. */
export async function requestSystemPermissions(permissions: SystemPermission[]) {
  const states: Partial<Record<SystemPermission, SystemPermissionState>> = {};
  for (const permission of permissions) {
    if ((await checkSystemPermission(permission)) !== 'granted') {
      const use = USES[permission];
      await use?.().then(
        () => allowedHere.add(permission),
        () => undefined,
      );
    }
    states[permission] = await checkSystemPermission(permission);
  }
  return states;
}

/** Each rejects if the user denies access. */
const USES: Partial<Record<SystemPermission, () => Promise<unknown>>> = {
  camera: () => openAndStop({ video: true }),
  microphone: () => openAndStop({ audio: true }),
  location: () => new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject)),
  notification: async () => {
    if ((await Notification.requestPermission()) !== 'granted') throw new Error('Not allowed');
  },
};

async function openAndStop(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
}
