import { observable } from 'mobx';
import { defineEnum, type EnumMember } from '@/core/values/enums';
import { lookUp, objectOf, textOf } from '@/core/values/readers';
import { platformName } from './device';
import { askHost, callHost, callShell, type SystemPermission } from './host_channels';

export const KelvaroPermission = defineEnum('KelvaroPermission', [
  'camera',
  'microphone',
  'locationWhenInUse',
  'notification',
  'photos',
  'photosAddOnly',
]);
export type KelvaroPermission = EnumMember<typeof KelvaroPermission>;

export const KelvaroPermissionState = defineEnum('KelvaroPermissionState', [
  'granted',
  'limited',
  'denied',
  'permanentlyDenied',
  'restricted',
]);
export type KelvaroPermissionState = EnumMember<typeof KelvaroPermissionState>;

const { camera, microphone, locationWhenInUse, notification, photos, photosAddOnly } = KelvaroPermission;
const { granted, limited, denied, permanentlyDenied, restricted } = KelvaroPermissionState;

export const isAllowed = (state: KelvaroPermissionState) => state === granted || state === limited;

const EXPLANATIONS: Record<KelvaroPermission, string> = {
  [camera]: '相机权限使用说明：用于拍摄头像、照片、视频及扫码',
  [microphone]: '麦克风权限使用说明：用于录制语音消息、语音交流及拍摄带声音的视频',
  [locationWhenInUse]: '位置权限使用说明：用于在使用期间提供天气、定位及附近服务',
  [notification]: '通知权限使用说明：用于及时提醒新消息、订单进度等通知',
  [photos]: '相册权限使用说明：用于选择头像、封面及你主动上传的图片或视频',
  [photosAddOnly]: '相册权限使用说明：用于将你主动保存的图片或视频写入系统相册',
};

/** The reason shown while the system's permission dialog is open, otherwise "". The toast host shows it. */
export const permissionExplanation = observable({ text: '' });
const MAX_EXPLANATION_MS = 60_000;

const SYSTEM_NAMES: Record<KelvaroPermission, SystemPermission> = {
  [camera]: 'camera',
  [microphone]: 'microphone',
  [locationWhenInUse]: 'location',
  [notification]: 'notification',
  [photos]: 'photos',
  [photosAddOnly]: 'photosAddOnly',
};

const OHOS_CHANNEL = 'quintor/ohos_permissions';
const OHOS_NAMES: Partial<Record<KelvaroPermission, string[]>> = {
  [camera]: ['ohos.permission.CAMERA'],
  [microphone]: ['ohos.permission.MICROPHONE'],
  [locationWhenInUse]: ['ohos.permission.APPROXIMATELY_LOCATION', 'ohos.permission.LOCATION'],
};

const SETTINGS_CHANNEL = 'kelvaro/system_settings';

/** `denied` also if the system cannot tell. */
export async function checkPermission(permission: KelvaroPermission): Promise<KelvaroPermissionState> {
  return readState(permission).catch(() => denied);
}

async function readState(permission: KelvaroPermission): Promise<KelvaroPermissionState> {
  const platform = platformName();
  if (permission === photos) {
    if (platform === 'ohos') return granted;
    const state = await systemState('photos');
    return platform === 'android' && !isAllowed(state) ? systemState('storage') : state;
  }
  if (permission === photosAddOnly && platform !== 'ios') {
    return (await savesThroughStorage()) ? systemState('storage') : granted;
  }
  const answer = platform === 'ohos' ? await checkOnOhos(permission) : undefined;
  return answer ?? systemState(SYSTEM_NAMES[permission]);
}

/** Asks for one permission, with an explanation on screen while the system's dialog is open. */
export async function requestPermission(permission: KelvaroPermission): Promise<KelvaroPermissionState> {
  return (await requestPermissions([permission])).get(permission) ?? denied;
}

export async function requestPermissions(
  permissions: KelvaroPermission[],
): Promise<Map<KelvaroPermission, KelvaroPermissionState>> {
  const wanted = [...new Set(permissions)];
  const states = await Promise.all(wanted.map(checkPermission));
  const unanswered = wanted.filter((_, index) => states[index] === denied);
  permissionExplanation.text = unanswered.map((permission) => EXPLANATIONS[permission]).join('\n');
  const hide = () => {
    permissionExplanation.text = '';
  };
  const timer = setTimeout(hide, MAX_EXPLANATION_MS);
  try {
    return await requestAll(wanted);
  } finally {
    clearTimeout(timer);
    hide();
  }
}

async function requestAll(wanted: KelvaroPermission[]) {
  const states = new Map<KelvaroPermission, KelvaroPermissionState>();
  const platform = platformName();
  const isOpen = (permission: KelvaroPermission) => wanted.includes(permission) && !states.has(permission);

  if (isOpen(photos)) states.set(photos, await requestPhotos().catch(() => denied));
  if (isOpen(photosAddOnly) && platform !== 'ios') {
    states.set(photosAddOnly, await requestSaving().catch(() => denied));
  }
  if (platform === 'ohos') await requestOnOhos(wanted.filter(isOpen), states);

  const open = wanted.filter(isOpen);
  if (!open.length) return states;
  const answers = await requestSystem(open.map((permission) => SYSTEM_NAMES[permission])).catch(() => []);
  open.forEach((permission, index) => {
    states.set(permission, answers[index] ?? denied);
  });
  return states;
}

/**
 * Whether opening the phone's camera app needs the camera permission. Browsers need none, and looking it up
 * would take too long for Safari, which opens the camera only right after a tap.
 */
export const needsCameraPermission = () =>
  callShell('kelvaro/permissions', 'check', { name: 'camera' }).then(Boolean, () => true);

/** Older Android versions have no photo permission, so the storage permission is requested too. */
async function requestPhotos(): Promise<KelvaroPermissionState> {
  const platform = platformName();
  if (platform === 'ohos') return granted;
  const [library = denied] = await requestSystem(platform === 'android' ? ['photos', 'videos'] : ['photos']);
  if (platform !== 'android' || isAllowed(library)) return library;
  const [storage = denied] = await requestSystem(['storage']);
  if (isAllowed(storage)) return storage;
  return [permanentlyDenied, restricted].find((state) => state === library || state === storage) ?? denied;
}

async function requestSaving(): Promise<KelvaroPermissionState> {
  if (!(await savesThroughStorage())) return granted;
  const [storage = denied] = await requestSystem(['storage']);
  return storage;
}

async function checkOnOhos(permission: KelvaroPermission): Promise<KelvaroPermissionState | undefined> {
  if (permission === notification) return stateOf(await askHost(OHOS_CHANNEL, 'areNotificationsEnabled'));
  const names = OHOS_NAMES[permission];
  return names && stateOf(await askHost(OHOS_CHANNEL, 'checkPermissions', { permissions: names }));
}

async function requestOnOhos(
  open: KelvaroPermission[],
  states: Map<KelvaroPermission, KelvaroPermissionState>,
) {
  if (open.includes(notification)) {
    const state = stateOf(await askHost(OHOS_CHANNEL, 'requestNotification'));
    if (state) states.set(notification, state);
  }
  const others = open.filter((permission) => permission !== notification);
  if (!others.length) return;
  const names = others.flatMap((permission) => OHOS_NAMES[permission] ?? []);
  const state = stateOf(await askHost(OHOS_CHANNEL, 'requestPermissions', { permissions: names }));
  if (state) for (const permission of others) states.set(permission, state);
}

function stateOf(answer: unknown): KelvaroPermissionState | undefined {
  if (typeof answer !== 'boolean') return undefined;
  return answer ? granted : denied;
}

/** Before Android 10, saving a picture needs the storage permission. */
async function savesThroughStorage(): Promise<boolean> {
  if (platformName() !== 'android') return false;
  sdkVersion ??= askHost(SETTINGS_CHANNEL, 'getSdkInt').then((answer) => Number(answer) || 0);
  const version = await sdkVersion;
  return version >= 1 && version < 29;
}

let sdkVersion: Promise<number> | undefined;

async function systemState(name: SystemPermission): Promise<KelvaroPermissionState> {
  return fromSystem(await callHost('kelvaro/permissions', 'check', { name }));
}

async function requestSystem(names: SystemPermission[]): Promise<KelvaroPermissionState[]> {
  const answers = await callHost('kelvaro/permissions', 'request', { names });
  return names.map((name) => fromSystem(objectOf(answers)[name]));
}

const fromSystem = (state: unknown): KelvaroPermissionState =>
  lookUp(KelvaroPermissionState, textOf(state)) ?? denied;

/** Opens the system's notification settings, or those of the app as a fallback. */
export async function openNotificationSettings(channelId?: string): Promise<boolean> {
  if (platformName() === 'ohos') {
    const answer = await askHost(OHOS_CHANNEL, 'openNotificationSettings');
    if (typeof answer === 'boolean') return answer;
  }
  const args = channelId && platformName() === 'android' ? { channelId } : {};
  if ((await askHost(SETTINGS_CHANNEL, 'openNotificationSettings', args)) === true) return true;
  return openAppSettings();
}

export async function openAppSettings(): Promise<boolean> {
  return (await askHost(SETTINGS_CHANNEL, 'openApplicationSettings')) === true;
}
