/*
 * Holds the selectable notification sounds and the settings of each account, with defaults for
 * accounts that have saved none.
 */
import { worldPart } from '../world';

/**
 * Keys count from 1, so the order matters: the eighth name gets "sound_8", which the defaults
 * below refer to.
 */
export const sounds = ['叮咚', '水滴', '木琴', '气泡', '风铃', '轻敲', '口哨', '默认提示音'].map(
  (name, index) => ({
    soundKey: `sound_${index + 1}`,
    name,
    status: '0',
    iosSoundFile: `sound_${index + 1}.caf`,
    androidChannelId: `message_sound_${index + 1}`,
  }),
);

/** Inverted: "0" is on and "1" is off. */
export const defaultNotificationSettings = {
  soundKey: 'sound_8',
  callSoundKey: 'sound_8',
  systemPushEnabled: '0',
  inAppBannerEnabled: '0',
  inAppSoundEnabled: '0',
  inAppVibrateEnabled: '0',
  callTimeSensitiveEnabled: '0',
};

export const notificationSettingsIn = worldPart(() => new Map<string, typeof defaultNotificationSettings>());
