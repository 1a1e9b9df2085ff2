import { callApi } from '@/core/network';
import { currentChatUserId } from '@/core/session/session';
import { textOf } from '@/core/values/readers';
import { getPushInstallId } from '@/platform/device';
import { askHost } from '@/platform/host_channels';
import { fetchPushBrand, fetchPushToken } from '@/platform/push';

const PROVIDERS = ['huawei', 'honor', 'xiaomi', 'oppo', 'vivo', 'meizu', 'fcm'];
const ATTEMPTS = 5;
const PAUSE_MS = 2000;

/** Tells the backend where pushes for the signed-in user go. */
class DeviceReport {
  /** What the backend knows already. */
  private reported = '';
  /** Only the newest run goes on. */
  private newest = 0;

  /** Tries a few times: the maker's service often has no token yet right after the start. */
  async send(user: string): Promise<void> {
    const run = ++this.newest;
    let reason: string | undefined;
    for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
      if (run !== this.newest || currentChatUserId() !== user) return;
      reason = await this.attempt(user);
      if (!reason) return;
      if (attempt < ATTEMPTS) await new Promise((resolve) => setTimeout(resolve, PAUSE_MS * attempt));
    }
    console.debug(`推送设备上报暂未完成（${reason}），将在下次前台或连接恢复时继续`);
  }

  /** Whoever signs in next is reported again, also the same user after his session had expired. */
  cancel() {
    this.newest++;
    this.reported = '';
  }

  /** The user gets no pushes here any more. Without an answer the backend finds out by itself. */
  async withdraw(): Promise<void> {
    const user = currentChatUserId();
    if (!user) return;
    const body = { deviceId: getPushInstallId() };
    await callApi('DELETE', '/app/user/device', '停用推送设备', { body }).catch(() => undefined);
    if (currentChatUserId() === user) this.reported = '';
  }

  /** Gives the reason when it did not work. */
  private async attempt(user: string): Promise<string | undefined> {
    try {
      const { code, token } = await fetchPushToken();
      if (code !== 0) return `Android Token 获取失败，code=${code}`;
      if (!token) return 'Android Token 为空';
      const provider = await findProvider();
      if (!provider) return 'Android 推送厂商未识别';
      await this.report(user, provider, token);
      return undefined;
    } catch (error) {
      return `Token 获取或后端上报失败：${error}`;
    }
  }

  private async report(user: string, pushProvider: string, token: string) {
    const signature = `${user}|android|${pushProvider}|${token}|`;
    if (signature === this.reported) return;
    await callApi('PUT', '/app/user/device', '上报推送设备', {
      body: { platform: 'android', pushProvider, deviceId: getPushInstallId(), token, apnsEnv: null },
    });
    if (currentChatUserId() === user) this.reported = signature;
  }
}

export const deviceReport = new DeviceReport();

/** Whose push service the phone uses: the chat's plug-in knows most makers, the native shell the others. */
async function findProvider(): Promise<string | undefined> {
  const brand = await fetchPushBrand().catch(() => undefined);
  return (
    knownProvider(brand?.code === 0 ? brand.brand : '') ??
    knownProvider(await askHost('kelvaro/push_device', 'getAndroidPushProvider'))
  );
}

function knownProvider(answer: unknown): string | undefined {
  const name = textOf(answer).toLowerCase();
  return PROVIDERS.includes(name) ? name : undefined;
}
