import { beforeEach, expect, test } from 'vitest';
import { notifySessionCleared } from '@/core/session/session_events';
import { accountCache } from '@/core/storage/cache_store';
import { preferences } from '@/platform/storage';
import { chatBackgroundStore as store } from './chat_background_store';

const [SEA, NIGHT] = ['https://a.example/sea.webp', 'https://a.example/night.webp'];

async function startAs(accountId: string) {
  preferences.write('kelvaro.account.active', accountId);
  await notifySessionCleared();
  store.loadChatBackgrounds();
}

beforeEach(() => startAs('7'));

test('a chat shows its own background, none, or the default, also after a restart', async () => {
  store.setGlobalBackground(SEA);
  store.setConversationBackground('c2c_a', NIGHT);
  store.setConversationBackground('c2c_b');
  const shown = () => ['c2c_a', 'c2c_b', 'c2c_c'].map(store.effectiveBackground);
  expect(shown()).toEqual([NIGHT, undefined, SEA]);
  await startAs('8');
  expect(shown()).toEqual([undefined, undefined, undefined]);
  await startAs('7');
  expect(shown()).toEqual([NIGHT, undefined, SEA]);

  store.followDefaultBackground('c2c_b');
  expect(shown()).toEqual([NIGHT, SEA, SEA]);
  store.setGlobalBackground();
  expect(shown()).toEqual([NIGHT, undefined, undefined]);
});

test('invalid stored data falls back to the default background', async () => {
  const conversations = { a: { mode: 'custom' }, b: { mode: 'blurred', url: NIGHT }, c: 'none' };
  accountCache.write('chat_background_v1', { global: ` ${SEA} `, conversations });
  await startAs('7');
  expect(['a', 'b', 'c'].map(store.effectiveBackground)).toEqual([SEA, SEA, SEA]);
});
