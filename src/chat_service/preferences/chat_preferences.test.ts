import { afterAll, beforeAll, expect, test } from 'vitest';
import { reloadFeatureSwitches } from '@/core/config/feature_switches';
import { session } from '@/core/session/session';
import { accountCache } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import type { Sandbox } from '../../../sandbox/server';
import { iosSoundFileOf, messageSoundAssetPath, rawSoundCandidates } from '../alerts/message_sound';
import { chatPreferences } from './chat_preferences';
import { imUserPreferences, readImUserPreferences, resolveTranslationLanguage } from './im_user_preferences';
import { notificationPreferences } from './notification_preferences';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('most chat features are off until all settings that affect them have loaded', async () => {
  const extras = () => {
    const { showReadStatus, translationEnabled, inAppBannerEnabled, showSelfAvatar } = chatPreferences;
    return { showReadStatus, translationEnabled, inAppBannerEnabled, showSelfAvatar };
  };
  const allOff = {
    showReadStatus: false,
    translationEnabled: false,
    inAppBannerEnabled: false,
    showSelfAvatar: true,
  };
  await reloadFeatureSwitches();
  expect(extras()).toEqual(allOff);
  imUserPreferences.load();
  expect(extras()).toMatchObject({
    showReadStatus: true,
    translationEnabled: true,
    inAppBannerEnabled: false,
  });
  await notificationPreferences.load();
  expect(extras()).toMatchObject({ inAppBannerEnabled: true });

  imUserPreferences.update({ showReadStatus: false });
  expect(extras()).toMatchObject({ showReadStatus: false });
  expect(accountCache.read('im_user_preferences_v1')).toMatchObject({ showReadStatus: false });
  await session.discardSession();
  expect(extras()).toEqual(allOff);
});

test('invalid preferences fall back to their defaults', () => {
  const odd = { translationLanguage: ' JA ', showReadStatus: '0', showOnlineStatus: 'yes' };
  expect(readImUserPreferences(odd)).toMatchObject({
    showSelfAvatar: true,
    keyboardEnterAction: 'send',
    translationLanguage: 'ja',
    showReadStatus: false,
    showOnlineStatus: true,
  });
  expect(readImUserPreferences({ translationLanguage: 'xx' }).translationLanguage).toBe('auto');
  expect(['en-GB', 'in', 'nl'].map((locale) => resolveTranslationLanguage('auto', locale))).toEqual([
    'en',
    'id',
    'zh',
  ]);
});

test.each([
  [
    'sound_2',
    'chime_2',
    'Ding.CAF',
    ['chime_2', 'msg_sound_2'],
    'Ding.CAF',
    '/assets/audios/msg_sound_2.mp3',
  ],
  ['sound_4', 'Chime', 'a/b.caf', ['msg_sound_4'], 'x_chat_sound_4.caf', '/assets/audios/msg_sound_4.wav'],
  ['custom', '', 'ding.ogg', ['msg_sound_8'], 'x_chat_sound_8.caf', '/assets/audios/msg_sound_8.wav'],
])('%s has a sound file on each platform', (soundKey, androidChannelId, iosSoundFile, raw, ios, asset) => {
  const sound = { soundKey, name: '', iosSoundFile, androidChannelId };
  expect(rawSoundCandidates(sound)).toEqual(raw);
  expect(iosSoundFileOf(sound)).toBe(ios);
  expect(messageSoundAssetPath(soundKey)).toBe(asset);
});
