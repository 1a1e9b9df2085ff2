import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { startSandbox } from '../testing';
import { groupsIn } from './groups/groups';
import { appUser } from './people/app_user';

test('muted chats do not count as unread, and read receipts are only sent if requested', async () => {
  const sandbox = await startSandbox();
  const buyer = appUser(sandbox, demoPhones.buyer);
  const provider = appUser(sandbox, demoPhones.provider);
  const { groupId } = groupsIn(sandbox.world).withNumber('10086')!;
  const say = (needReadReceipt: boolean) =>
    provider.chat('send', { groupId, elemType: 1, elem: { text: '在吗' }, needReadReceipt }).data.msgId;
  const total = () => buyer.chat('totalUnread').data;

  const before = total();
  const ids = [say(false), say(true)];
  expect(total()).toBe(before + 2);
  buyer.chat('setReceiveOption', { groupId, option: 2 });
  expect(total()).toBeLessThanOrEqual(before);
  buyer.chat('setReceiveOption', { groupId, option: 0 });
  expect(total()).toBe(before + 2);

  buyer.chat('sendReadReceipts', { ids });
  const receipts = provider.heard.flatMap(([name, content]) => (name === 'groupReceipts' ? content : []));
  expect(receipts.map(({ msgId }) => msgId)).toEqual([ids[1]]);
  await sandbox.stop();
});
