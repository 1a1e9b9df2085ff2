import { type JsonObject, objectOf, readInt, textOf } from '@/core/values/readers';
import { callHost, type NoticeChannel, onHostCall } from './host_channels';

/** The push plug-in of the chat service. Code 0 means that a call worked. */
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

/** On HarmonyOS the system gives the token, and the chat service is only told of it; "" takes it back. */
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

/** The maker whose push service the device uses, such as "huawei" or "fcm". */
export async function fetchPushBrand(): Promise<{ code: number; brand: string }> {
  const { code, brand } = readCoded(await callHost(CHANNEL, 'getDeviceBrand'));
  return { code, brand: textOf(brand) };
}

/** The plug-in then posts no notices while the app is in front, where the app shows its own. */
export async function silenceForegroundNotices(): Promise<void> {
  await callHost(CHANNEL, 'disableForegroundNotices');
}

/** While the app is in front, the service sends no notices to this device. */
export async function enterForeground(): Promise<void> {
  await callHost(CHANNEL, 'doForeground');
}

/** The notices that follow count on from `unread`. */
export async function enterBackground(unread: number): Promise<void> {
  await callHost(CHANNEL, 'doBackground', { unread });
}

export async function createNoticeChannel(channel: NoticeChannel): Promise<void> {
  await callHost(CHANNEL, 'createChannel', channel);
}

export type PushTap = { payload: string; userId: string; groupId: string };

/** Hears of every tapped notice. */
export function onPushTap(listener: (tap: PushTap) => void): () => void {
  return onHostCall(CHANNEL, 'onNoticeTapped', (args) => {
    const { payload, userId, groupId } = objectOf(args);
    listener({ payload: textOf(payload), userId: textOf(userId), groupId: textOf(groupId) });
    return true;
  });
}
