import { askHost } from '@/platform/host_channels';
import { type NotificationSound, notificationPreferences } from '../preferences/notification_preferences';

/** The app ships eight sounds. A key that names none of them sounds like the eighth. */
const soundNumberOf = (soundKey: string) => Number(/^sound_([1-8])$/.exec(soundKey)?.[1] ?? 8);

export function messageSoundAssetPath(soundKey: string) {
  const number = soundNumberOf(soundKey);
  return `/assets/audios/msg_sound_${number}.${number === 2 || number === 3 ? 'mp3' : 'wav'}`;
}

/** What the sound may be called among the resources of an Android phone, the likeliest name first. */
export function rawSoundCandidates({ soundKey, androidChannelId }: NotificationSound): string[] {
  const own = /^[a-z][a-z0-9_]*$/.test(androidChannelId) ? [androidChannelId] : [];
  return [...new Set([...own, `msg_sound_${soundNumberOf(soundKey)}`])];
}

export const iosSoundFileOf = ({ soundKey, iosSoundFile }: NotificationSound): string =>
  /^[a-z0-9][\w-]*\.(caf|wav|aiff|mp3)$/i.test(iosSoundFile)
    ? iosSoundFile
    : `x_chat_sound_${soundNumberOf(soundKey)}.caf`;

/** The catalogue's entry for a sound; before the catalogue has come, one without names of its own. */
export const soundWithKey = (soundKey: string): NotificationSound =>
  notificationPreferences.sounds.find((sound) => sound.soundKey === soundKey) ?? {
    soundKey,
    name: '消息通知',
    iosSoundFile: '',
    androidChannelId: '',
  };

let player: HTMLAudioElement | undefined;

// Safari lets a player sound by itself only when it was loaded in a tap, be it with nothing.
globalThis.document?.addEventListener(
  'click',
  () => {
    player ??= new Audio();
    player.load();
  },
  { capture: true, once: true },
);

/** Plays the sound of a new message while the app is open. A browser may refuse until somebody has tapped. */
export async function playInAppMessageSound(soundKey: string): Promise<void> {
  player ??= new Audio();
  player.src = messageSoundAssetPath(soundKey);
  await player.play().catch(() => undefined);
}

const SOUND_CHANNEL = 'kelvaro/notification_sound';

/** Lets the user hear a sound before he chooses it, from the phone's own resources where it has them. */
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
