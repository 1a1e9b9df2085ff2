import type { PlatformName } from '@/platform/host_channels';

/** The terms that phone makers use for banners and for the badge on the app icon. */
const NAMES: Record<string, [banner: string, badge: string]> = {
  xiaomi: ['「悬浮通知」', '「桌面图标角标」'],
  vivo: ['「悬浮通知」或「横幅」', '「桌面图标角标」'],
  oppo: ['「横幅通知」', '「桌面图标角标」并选择「数字」'],
  huawei: ['「横幅通知」', '「桌面图标角标」'],
  honor: ['「横幅通知」', '「桌面图标角标」'],
};
const USUAL_NAMES = ['「横幅」或「悬浮通知」', '「桌面图标角标」'] as const;

/** Explains how to enable notification banners on this phone. */
export function bannerGuideText(platform: PlatformName, brand: string, soundLabel: string): string {
  if (platform === 'ohos') return '点击「去开启」进入系统通知设置，打开「横幅通知」和「锁屏通知」。';
  const [banner, badge] = NAMES[brand] ?? USUAL_NAMES;
  return [
    '部分手机默认只把消息放进通知栏，不在屏幕顶部弹出。',
    `点击「去开启」会进入当前提示音「${soundLabel}」的通知设置，打开${banner}和「锁屏通知」即可。`,
    `想在桌面图标上看到未读数，请返回上一级应用通知页打开${badge}。`,
    '更换提示音后，系统会把新提示音当作新的通知类别，需要再开启一次。',
  ].join('\n\n');
}
