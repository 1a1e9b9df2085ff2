import { expect, test } from 'vitest';
import { demoPhones } from '../../accounts';
import { startSandbox } from '../../testing';
import { appUser } from './app_user';

test('subscribers are notified of status and profile changes until they unsubscribe', async () => {
  const sandbox = await startSandbox();
  const watcher = appUser(sandbox, demoPhones.buyer);
  const friend = appUser(sandbox, demoPhones.provider);
  const ids = [friend.id];
  watcher.chat('subscribeStatus', { ids });
  watcher.chat('subscribeProfiles', { ids });
  expect(watcher.chat('statuses', { ids }).data).toEqual([
    { userId: friend.id, status: 1, devices: ['iPhone'] },
  ]);

  friend.hangUp();
  sandbox.control.changeProfile({ phone: demoPhones.provider, nickname: '南枝呀' });
  expect(watcher.heard).toMatchObject([
    ['statusesChanged', [{ userId: friend.id, status: 2, devices: [] }]],
    ['profilesChanged', [{ userId: friend.id, nickname: '南枝呀', customInfo: { svc: 'PC' } }]],
  ]);

  watcher.heard.length = 0;
  watcher.chat('unsubscribeStatus', { ids });
  watcher.chat('unsubscribeProfiles', { ids });
  sandbox.control.setPresence({ phone: demoPhones.provider, devices: ['Android'] });
  sandbox.control.changeProfile({ phone: demoPhones.provider, bio: '下班了' });
  expect(watcher.heard).toEqual([]);
  expect(watcher.chat('statuses', { ids }).data).toMatchObject([{ status: 1, devices: ['Android'] }]);
  await sandbox.stop();
});
