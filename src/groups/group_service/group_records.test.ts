import { expect, test } from 'vitest';
import { readCommunityGroup, readCommunityGroupGames, readGroupInfo } from './group_records';
import { canInvite, canManageMember } from './group_rights';
import { reconcileGroupText } from './group_texts';

test('groups are read with missing fields', () => {
  const ids = { groupNo: 10086, imGroupId: ' g1 ' };
  expect(readGroupInfo({ ...ids, inviteUrl: '  ' })).toMatchObject({
    groupNo: '10086',
    imGroupId: 'g1',
    notification: '',
    inviteUrl: undefined,
  });
  expect(readGroupInfo(null)).toBeUndefined();
  expect(() => readGroupInfo({ groupNo: '1' })).toThrow('用户资料缺少 imGroupId');
  expect(readCommunityGroup({ ...ids, memberCount: 'abc' }).memberCount).toBeUndefined();
  expect(readCommunityGroupGames([{ gameId: 7, groupCount: 'abc' }])).toMatchObject([{ groupCount: 0 }]);
  expect(() => readCommunityGroupGames({})).toThrow('社区群聊游戏格式异常');
});

test.each([
  ['周六晚八点集合，迟到的请客', '周六晚八点…', '周六晚八点集合，迟到的请客'],
  ['周六晚八点集合', '改到周日', '改到周日'],
  ['', '周六', '周六'],
  ['周六', '', ''],
])('the full text %j and the summary %j give %j', (full, summary, shown) => {
  expect(reconcileGroupText(full, summary)).toBe(shown);
});

const [owner, admin, member] = [400, 300, 200].map((role) => ({ role }));

test.each([
  [owner, admin, true],
  [admin, member, true],
  [admin, admin, false],
  [admin, owner, false],
  [member, member, false],
])('%j may manage %j: %s', (me, other, may) => {
  expect(canManageMember(me!, other!)).toBe(may);
});

test.each([
  [{ groupType: 'Community', role: 200, approveOption: 0 }, false],
  [{ groupType: 'Community', role: 300, approveOption: 0 }, true],
  [{ groupType: 'AVChatRoom', role: 400, approveOption: 2 }, false],
] as const)('%j allows invitations: %s', (group, may) => {
  expect(canInvite(group)).toBe(may);
});
