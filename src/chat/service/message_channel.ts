import { createNoticeChannel } from '@/platform/push';
import { type NotificationSound, notificationPreferences } from './notification_preferences';

const soundNumberOf = (soundKey: string) => /^sound_([1-8])$/.exec(soundKey)?.[1] ?? '8';

/** Android ties a sound to a channel of notices, so each sound has its own. */
const channelIdOf = (soundKey: string, sound?: NotificationSound) =>
  sound && /^[a-z][a-z0-9_]*$/.test(sound.androidChannelId)
    ? sound.androidChannelId
    : `msg_sound_${soundNumberOf(soundKey)}`;

/** Makes sure that notices of messages come with the sound that the user chose. */
export async function ensureMessageChannel(): Promise<void> {
  const { preferences, sounds } = notificationPreferences;
  const sound = sounds.find(({ soundKey }) => soundKey === preferences.soundKey);
  const id = channelIdOf(preferences.soundKey, sound);
  await createNoticeChannel({
    id,
    name: sound?.name ?? '消息通知',
    description: 'Tavrel新消息通知',
    sound: id,
  });
}
