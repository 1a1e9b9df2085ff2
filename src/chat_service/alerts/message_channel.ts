import { createNoticeChannel } from '@/platform/push';
import { notificationPreferences } from '../preferences/notification_preferences';
import { rawSoundCandidates, soundWithKey } from './message_sound';

/** Creates the Android notification channel for the chosen sound. */
export async function ensureMessageChannel(): Promise<void> {
  const sound = soundWithKey(notificationPreferences.preferences.soundKey);
  const id = rawSoundCandidates(sound)[0]!;
  await createNoticeChannel({ id, name: sound.name, description: 'Tavrel新消息通知', sound: id });
}
