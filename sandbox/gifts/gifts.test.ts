import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { groupsIn } from '../chat/groups/groups';
import { appUser } from '../chat/people/app_user';
import { accountWith } from '../control';
import { startSandbox } from '../testing';
import { beansOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { giftsIn } from './shop';

test('a gift costs nothing where the chat would refuse its message', async () => {
  const sandbox = await startSandbox();
  const { world } = sandbox;
  const buyer = appUser(sandbox, demoPhones.buyer);
  const stranger = appUser(sandbox, '13600001200');
  const balance = () => ledgerIn(world).balanceOf(beansOf(buyer.account));
  const give = async (receiver: string, target: object = {}) =>
    (
      await buyer.ask('POST /app/gift/send', {
        giftId: giftsIn(world)[0]!.id,
        receiverImUserId: receiver,
        fundPassword: '135790',
        ...target,
      })
    ).msg;
  const before = balance();

  buyer.chat('send', { userId: stranger.id, elemType: 1, elem: { text: '你好' } });
  expect(await give(stranger.id)).toContain('仅可发送一条消息');
  const quiet = groupsIn(world).withNumber('31415')!;
  expect(await give(quiet.owner!.imUserId, { groupId: quiet.groupId })).toContain('禁言');
  sandbox.control.block({ phone: demoPhones.provider, target: demoPhones.buyer });
  expect(await give(accountWith(world, demoPhones.provider).imUserId)).toContain('拉黑');
  expect(balance()).toBe(before);

  stranger.chat('send', { userId: buyer.id, elemType: 1, elem: { text: '你也好' } });
  expect(await give(stranger.id)).toBe('操作成功');
  expect(balance()).toBeLessThan(before);
  await sandbox.stop();
});
