import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { groupsIn } from '../chat/groups/groups';
import { appUser } from '../chat/people/app_user';
import { unblock } from '../follows/changes';
import { startSandbox } from '../testing';
import { beansOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { giftsIn } from './shop';

test('a gift is not charged if the chat would refuse its message', async () => {
  const sandbox = await startSandbox();
  const { world } = sandbox;
  const buyer = appUser(sandbox, demoPhones.buyer);
  const stranger = appUser(sandbox, '13600001200');
  const provider = appUser(sandbox, demoPhones.provider);
  const balance = () => ledgerIn(world).balanceOf(beansOf(buyer.account));
  const gift = (receiver: string) => ({
    giftId: giftsIn(world)[0]!.id,
    receiverImUserId: receiver,
    fundPassword: '135790',
  });
  const give = async (receiver: string, target: object = {}) =>
    (await buyer.ask('POST /app/gift/send', { ...gift(receiver), ...target })).msg;
  const before = balance();

  buyer.chat('send', { userId: stranger.id, elemType: 1, elem: { text: '你好' } });
  expect(await give(stranger.id)).toContain('仅可发送一条消息');
  const quiet = groupsIn(world).withNumber('31415')!;
  expect(await give(quiet.owner!.imUserId, { groupId: quiet.groupId })).toContain('禁言');
  sandbox.control.block({ phone: demoPhones.provider, target: demoPhones.buyer });
  expect(await give(provider.id)).toContain('拉黑');
  expect(balance()).toBe(before);

  stranger.chat('send', { userId: buyer.id, elemType: 1, elem: { text: '你也好' } });
  expect(await give(stranger.id)).toBe('操作成功');
  expect(balance()).toBeLessThan(before);

  // After a block between payment and message, the gift is refunded once, and the receiver's other income is
  // unaffected.
  const withdrawable = async () =>
    (await provider.ask('GET /app/wallet/income/summary')).data.withdrawableCents;
  const balanceBefore = balance();
  const releasedBefore = await withdrawable();
  unblock(world, provider.account, buyer.account);
  const { data } = await buyer.ask('POST /app/gift/send', gift(provider.id));
  sandbox.control.block({ phone: demoPhones.provider, target: demoPhones.buyer });
  const message = { userId: provider.id, elemType: 2, elem: { data: data.customElemData } };
  // Gift numbers are easy to guess. Somebody else's message must not settle the gift.
  expect(stranger.chat('send', { ...message, userId: buyer.id }).code).toBe(0);
  expect([buyer.chat('send', message).code, buyer.chat('send', message).code]).toEqual([120006, 120006]);
  expect([balance(), await withdrawable()]).toEqual([balanceBefore, releasedBefore]);
  await sandbox.stop();
});
