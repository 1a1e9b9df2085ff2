import { type JsonObject, objectOf, readInt, textOf } from '@/core/values/readers';
import { callHost, type NoticeChannel, onHostCall } from './host_channels';

/** The push plug-in of the chat service. Code 0 means success. */
const CHANNEL = 'kelvaro/chat_push';

function readCoded(answer: unknown): JsonObject & { code: number } {
  const fields = objectOf(answer);
  return { ...fields, code: readInt(fields.code, 0) };
}

export async function registerPush(): Promise<{ code: number; message: string }> {
  const { code, message } = readCoded(await callHost(CHANNEL, 'register'));
  return { code, message: textOf(message) };
}

export async function unregisterPush(): Promise<void> {
  await callHost(CHANNEL, 'unregister');
}

/**
 * On HarmonyOS the system creates the push token, and the app passes it to the chat service; "" removes it.
 */
export async function setOfflinePush(
  businessId: number,
  token: string,
): Promise<{ code: number; message: string }> {
  const { code, message } = readCoded(await callHost(CHANNEL, 'setOfflinePush', { businessId, token }));
  return { code, message: textOf(message) };
}

export async function fetchPushToken(): Promise<{ code: number; token: string }> {
  const { code, token } = readCoded(await callHost(CHANNEL, 'getDeviceToken'));
  return { code, token: textOf(token) };
}

/** The maker of the device's push service, such as "huawei" or "fcm". */
export async function fetchPushBrand(): Promise<{ code: number; brand: string }> {
  const { code, brand } = readCoded(await callHost(CHANNEL, 'getDeviceBrand'));
  return { code, brand: textOf(brand) };
}

/** Stops the plug-in's notifications in the foreground, where the app shows its own. */
export async function silenceForegroundNotices(): Promise<void> {
  await callHost(CHANNEL, 'disableForegroundNotices');
}

/** Pauses the service's notifications to this device. */
export async function enterForeground(): Promise<void> {
  await callHost(CHANNEL, 'doForeground');
}

/** Further notifications continue the badge count from `unread`. */
export async function enterBackground(unread: number): Promise<void> {
  await callHost(CHANNEL, 'doBackground', { unread });
}

export async function createNoticeChannel(channel: NoticeChannel): Promise<void> {
  await callHost(CHANNEL, 'createChannel', channel);
}

export type PushTap = { payload: string; userId: string; groupId: string };

/** Calls back for every tapped notification. */
export function onPushTap(listener: (tap: PushTap) => void): () => void {
  return onHostCall(CHANNEL, 'onNoticeTapped', (args) => {
    const { payload, userId, groupId } = objectOf(args);
    listener({ payload: textOf(payload), userId: textOf(userId), groupId: textOf(groupId) });
    return true;
  });
}
