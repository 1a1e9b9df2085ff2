import { askHost } from '@/platform/host_channels';
import { type NotificationSound, notificationPreferences } from '../preferences/notification_preferences';

/** The app ships eight sounds. Unknown keys fall back to the eighth. */
const soundNumberOf = (soundKey: string) => Number(/^sound_([1-8])$/.exec(soundKey)?.[1] ?? 8);

export function messageSoundAssetPath(soundKey: string) {
  const number = soundNumberOf(soundKey);
  return `/assets/audios/msg_sound_${number}.${number === 2 || number === 3 ? 'mp3' : 'wav'}`;
}

/** Possible names of the sound among the Android resources, most likely first. */
export function rawSoundCandidates({ soundKey, androidChannelId }: NotificationSound): string[] {
  const own = /^[a-z][a-z0-9_]*$/.test(androidChannelId) ? [androidChannelId] : [];
  return [...new Set([...own, `msg_sound_${soundNumberOf(soundKey)}`])];
}

export const iosSoundFileOf = ({ soundKey, iosSoundFile }: NotificationSound): string =>
  /^[a-z0-9][\w-]*\.(caf|wav|aiff|mp3)$/i.test(iosSoundFile)
    ? iosSoundFile
    : `x_chat_sound_${soundNumberOf(soundKey)}.caf`;

/** The catalogue's entry for a sound, or a default until the catalogue is loaded. */
export const soundWithKey = (soundKey: string): NotificationSound =>
  notificationPreferences.sounds.find((sound) => sound.soundKey === soundKey) ?? {
    soundKey,
    name: '消息通知',
    iosSoundFile: '',
    androidChannelId: '',
  };

let player: HTMLAudioElement | undefined;

// Safari only plays sounds later if the player was loaded during a tap, even without a source.
globalThis.document?.addEventListener(
  'click',
  () => {
    player ??= new Audio();
    player.load();
  },
  { capture: true, once: true },
);

/** Plays the sound for a new message. Browsers may refuse before the first tap. */
export async function playInAppMessageSound(soundKey: string): Promise<void> {
  player ??= new Audio();
  player.src = messageSoundAssetPath(soundKey);
  await player.play().catch(() => undefined);
}

const SOUND_CHANNEL = 'kelvaro/notification_sound';

/** Plays a sound for the settings page, from the phone's resources if possible. */
export async function previewMessageSound(sound: NotificationSound): Promise<void> {
  await stopSoundPreview();
  for (const rawName of rawSoundCandidates(sound)) {
    if ((await askHost(SOUND_CHANNEL, 'playAndroidRawSound', { rawName })) === true) return;
  }
  await playInAppMessageSound(sound.soundKey);
}

export async function stopSoundPreview(): Promise<void> {
  player?.pause();
  await askHost(SOUND_CHANNEL, 'stopPreviewSound');
}
