import { ensureMessageChannel } from '@/chat_service/alerts/message_channel';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { configInt } from '@/core/config/runtime_config';
import { currentChatUserId } from '@/core/session/session';
import { globalCache } from '@/core/storage/cache_store';
import { textOf } from '@/core/values/readers';
import { SerialQueue, withTimeout } from '@/core/values/tasks';
import { platformName } from '@/platform/device';
import { askHost } from '@/platform/host_channels';
import { checkPermission, isAllowed, KelvaroPermission } from '@/platform/permissions';
import { registerPush, setOfflinePush, silenceForegroundNotices, unregisterPush } from '@/platform/push';
import { deviceReport } from './device_report';

/** The chat user for whom the device is registered. Stored, so that the next account can unregister it. */
const REGISTERED_KEY = 'push_registered_user';

/** The steps wait for each other, and a shell may never answer. */
const inTime = <T>(answer: Promise<T>) => withTimeout(answer, 30_000);

/** Registers the device for pushes as long as the user's settings and the system allow them. */
class PushRegistration {
  private isOpen = false;
  /** The user registered since the app started. */
  private registeredUser: string | undefined;
  private readonly steps = new SerialQueue();

  /** Called after the user was asked about notifications. Registration starts only then. */
  allow(): Promise<void> {
    this.isOpen = true;
    return this.sync();
  }

  sync(): Promise<void> {
    return this.steps.run(() => this.bringInLine());
  }

  /** Called when the system issues a new token. */
  renew(): Promise<void> {
    this.registeredUser = undefined;
    return this.sync();
  }

  /** Called when the session ends. Logging out unregisters the device in the backend. */
  end() {
    this.isOpen = false;
    this.registeredUser = undefined;
    deviceReport.cancel();
  }

  private async bringInLine() {
    const user = currentChatUserId();
    if (globalCache.readText(REGISTERED_KEY) !== user) await this.unregister();
    if (!this.isOpen || !user) return;
    const { available, preferences } = notificationPreferences;
    // Changes nothing until the preferences have loaded.
    if (!available) return;
    if (!preferences.systemPushEnabled || !(await mayNotify())) {
      await deviceReport.withdraw();
      await this.unregister();
      return;
    }
    if (this.registeredUser !== user) await this.register(user);
    else await inTime(ensureMessageChannel());
    void deviceReport.send(user);
  }

  private async register(user: string) {
    const registering = platformName() === 'ohos' ? bindOnOhos() : registerWithChat();
    const isRegistered = await inTime(registering).catch(() => false);
    if (!isRegistered) return;
    this.registeredUser = user;
    globalCache.keep(REGISTERED_KEY, user);
  }

  private async unregister() {
    this.registeredUser = undefined;
    if (!globalCache.readText(REGISTERED_KEY)) return;
    try {
      if (platformName() !== 'ohos') await inTime(unregisterPush());
      else if (ohosBusinessId()) await inTime(setOfflinePush(ohosBusinessId(), ''));
      globalCache.remove(REGISTERED_KEY);
    } catch (error) {
      console.debug(`聊天推送解绑失败：${error}`);
    }
  }
}

export const pushRegistration = new PushRegistration();

const mayNotify = async () => isAllowed(await inTime(checkPermission(KelvaroPermission.notification)));

async function registerWithChat(): Promise<boolean> {
  try {
    await silenceForegroundNotices();
    await ensureMessageChannel();
    const { code, message } = await registerPush();
    if (code === 0) return true;
    console.debug(`聊天推送注册失败：code=${code}, message=${message}`);
  } catch (error) {
    console.debug(`聊天推送注册异常：${error}`);
  }
  return false;
}

const ohosBusinessId = () => Math.max(0, configInt('imPushOhosBusinessId'));

/** HarmonyOS issues the token itself; the chat service only has to store it. */
async function bindOnOhos(): Promise<boolean> {
  try {
    if (!ohosBusinessId()) {
      console.debug('HarmonyOS 聊天推送未绑定：缺少 Push Kit businessID');
      return false;
    }
    const token = textOf(await askHost('kelvaro/im_push', 'getPushToken'));
    if (!token) {
      console.debug('HarmonyOS 聊天推送未注册：Push Kit token 为空');
      return false;
    }
    const { code, message } = await setOfflinePush(ohosBusinessId(), token);
    if (code === 0) return true;
    console.debug(`HarmonyOS 聊天推送绑定失败：code=${code}, desc=${message}`);
  } catch (error) {
    console.debug(`HarmonyOS 聊天推送绑定异常：${error}`);
  }
  return false;
}
