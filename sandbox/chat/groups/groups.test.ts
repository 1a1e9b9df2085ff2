/*
 * Runs the group features end to end in a sandbox, as three people: an owner, a friend of the
 * owner and a stranger to both. Calls go through the chat interface or the backend routes, and the
 * tests check the returned codes, the group's state and what each person has heard. The heard
 * lists grow with every event, so tests empty them before the step they want to observe. A few
 * checks reach into the sandbox's own records where the interfaces do not show enough.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones } from '../../accounts';
import { accountWith } from '../../control';
import type { Sandbox } from '../../server';
import { startSandbox } from '../../testing';
import { inboxesIn, olderThan } from '../inboxes';
import { type AppUser, appUser } from '../people/app_user';
import { customContent, platformSenders, post } from '../posts';
import { createOrderGroup } from './changes/creation';
import { leaveAllGroups } from './changes/succession';
import { groupsIn } from './groups';

let sandbox: Sandbox;
let owner: AppUser;
let friend: AppUser;
let stranger: AppUser;
// Each test gets a new sandbox, so groups, friendships and blocks from one test do not reach the
// next.
beforeEach(async () => {
  sandbox = await startSandbox();
  owner = appUser(sandbox, demoPhones.buyer);
  friend = appUser(sandbox, demoPhones.provider);
  stranger = appUser(sandbox, demoPhones.newcomer);
});
afterEach(() => sandbox.stop());

/**
 * Creates a group of the owner and the friend, and returns its chat id. The given fields override
 * the defaults.
 */
async function create(fields: Record<string, unknown> = {}): Promise<string> {
  const memberUserIds = [friend.account.id];
  const { data } = await owner.ask('POST /app/group', { groupName: '夜猫子', memberUserIds, ...fields });
  // Drops the events of the creation itself, so tests see only what follows.
  for (const { heard } of [owner, friend, stranger]) heard.length = 0;
  return data.imGroupId;
}

const infoFor = (user: AppUser, groupId: string) => user.chat('groupsInfo', { ids: [groupId] }).data[0];
/**
 * Reading empties the list, so a second call returns only newer events. The ?? keeps a left of
 * false, which means joined, apart from a missing one, which becomes "changed".
 */
const groupEvents = ({ heard }: AppUser) =>
  heard.splice(0).flatMap(([name, , left]) => (name === 'groupChanged' ? [left ?? 'changed'] : []));

/** The messages that a user has received, in short form such as "tip 4". */
const newsFor = ({ heard }: AppUser) =>
  heard.splice(0).flatMap((event) => {
    if (event[0] !== 'newMessage') return [];
    const [, { elemType, elem }] = event;
    // Custom messages have no type in their element, so a published notice appears as "message".
    return 'type' in elem ? [`${elemType === 9 ? 'tip' : 'report'} ${elem.type}`] : ['message'];
  });

test('a group can be created with friends, but not with strangers', async () => {
  const groupId = await create();
  expect(friend.chat('joinedGroups').data).toContainEqual(
    expect.objectContaining({ groupId, groupType: 'Community', role: 200, memberCount: 2, addOption: 1 }),
  );
  const { data: detail } = await friend.ask('GET /app/group/detail', { imGroupId: groupId });
  expect(detail.inviteUrl).toContain(`type=group&groupNo=${detail.groupNo}`);
  // The stranger is no member, but can look the group up by number because it is open to
  // applications.
  expect((await stranger.ask('GET /app/group/resolve', { groupNo: detail.groupNo })).data).toMatchObject({
    imGroupId: groupId,
    groupName: '夜猫子',
  });
  const refused = await owner.ask('POST /app/group', {
    groupName: '陌生人',
    memberUserIds: [stranger.account.id],
  });
  expect(refused.code).not.toBe(200);
});

test('calls without permission return the right code and notify no one', async () => {
  const groupId = await create();
  // The order group brings in cases that an ordinary group cannot show, such as a type that nobody
  // may quit.
  const work = createOrderGroup(sandbox.world, '订单服务群', [owner.account, friend.account]).groupId;
  // Only the owner's list is cleared. The friend may still hold groupChanged events from the order
  // group, which the last check filters out.
  owner.heard.length = 0;
  const ids = [owner.id];
  // Each row holds the caller, the call, its arguments and the expected code. The same act can
  // fail differently: setGroupInfo gives 10010 to someone outside the group and 10007 to a member
  // without the role.
  const refusals: [AppUser, string, Record<string, unknown>, number][] = [
    [stranger, 'members', { groupId, nextSeq: '0' }, 10010],
    [stranger, 'setGroupInfo', { groupId, changes: { name: '我的' } }, 10010],
    [stranger, 'quit', { groupId }, 10010],
    [friend, 'setGroupInfo', { groupId, changes: { name: '我的' } }, 10007],
    [friend, 'setGroupInfo', { groupId, changes: { owner: friend.id } }, 10007],
    [friend, 'kick', { groupId, ids }, 10007],
    [friend, 'mute', { groupId, id: owner.id, seconds: 60 }, 10007],
    [friend, 'setRole', { groupId, id: friend.id, role: 300 }, 10007],
    [friend, 'join', { groupId, text: '' }, 10013],
    [owner, 'quit', { groupId }, 10009],
    [owner, 'kick', { groupId, ids: [stranger.id] }, 10019],
    [owner, 'setGroupInfo', { groupId, changes: { name: '长'.repeat(61) } }, 10004],
    [owner, 'invite', { groupId, ids: crowdIds(21) }, 10005],
    [owner, 'quit', { groupId: work }, 10016],
    [owner, 'invite', { groupId: work, ids: [stranger.id] }, 10007],
    [owner, 'setGroupInfo', { groupId, changes: { name: '平台 通知' } }, 10016],
    [friend, 'setNameCard', { groupId, id: friend.id, text: '官方客服' }, 10016],
    [owner, 'setGroupInfo', { groupId: work, changes: { name: '我的' } }, 10007],
    [stranger, 'join', { groupId: work, text: '' }, 10007],
    [stranger, 'join', { groupId: 'tvg_none', text: '' }, 10010],
  ];
  // Compared after the loop, to catch a refused call that still changed something.
  const before = infoFor(owner, groupId);
  for (const [user, call, args, code] of refusals) {
    // The call and its arguments are part of the comparison so that a failure shows which row it
    // belongs to.
    expect([call, args, user.chat(call, args).code]).toEqual([call, args, code]);
  }
  expect(infoFor(owner, groupId)).toEqual(before);
  expect([...owner.heard, ...friend.heard.filter(([name]) => name !== 'groupChanged')]).toEqual([]);
});

test('a change sent to both backend and chat is announced once', async () => {
  const groupId = await create();
  // Longer than the 100 characters that summaryOf keeps, so the chat shows a shortened notice
  // while the backend returns all 120.
  const long = '先'.repeat(120);
  const { data } = await owner.ask('PUT /app/group/notice', { imGroupId: groupId, text: long });
  owner.chat('setGroupInfo', { groupId, changes: { notification: '上一次的公告' } });
  expect(infoFor(friend, groupId).info.notification).toBe(data.imSummary);
  expect((await friend.ask('GET /app/group/detail', { imGroupId: groupId })).data.notification).toBe(long);
  // One message for two calls: the text sent through the chat neither replaces the notice nor
  // announces it again.
  expect(newsFor(friend)).toEqual(['message']);

  owner.chat('setGroupInfo', { groupId, changes: { name: '早起群' } });
  // The name is already set by the chat call, and the null introduction must not count as a change
  // either, so no second tip follows.
  await owner.ask('PUT /app/group/profile', { imGroupId: groupId, groupName: '早起群', introduction: null });
  expect(newsFor(friend)).toEqual(['tip 7']);
  expect(infoFor(friend, groupId).info.name).toBe('早起群');
});

test('only the first decision on an application counts, and a refusal includes the reason', async () => {
  const groupId = await create();
  // Gives the application two possible deciders, the owner and the friend.
  owner.chat('setRole', { groupId, id: friend.id, role: 300 });
  stranger.chat('join', { groupId, text: '你好' });
  // Applying again updates the open application: the list below has one entry, with the later
  // text.
  stranger.chat('join', { groupId, text: '我是阿豪的朋友' });
  const { list, unread } = friend.chat('applications').data;
  const mine = list.filter((one: { groupId: string }) => one.groupId === groupId);
  expect(mine).toMatchObject([{ fromUser: stranger.id, requestMsg: '我是阿豪的朋友', type: 0 }]);
  expect(unread).toBeGreaterThan(0);
  friend.chat('markApplicationsRead');
  expect(friend.chat('applications').data.unread).toBe(0);

  // The applicant is neither a decider nor a member, hence 10010 and not 10007.
  expect(stranger.chat('accept', { application: mine[0], text: '' }).code).toBe(10010);
  stranger.heard.length = 0;
  // Posted while the application is still open. The applicant must not find it in the inbox later.
  post(sandbox.world, { from: platformSenders.admin, groupId, content: customContent({ type: 'secret' }) });
  expect(owner.chat('refuse', { application: mine[0], text: '人满了' }).code).toBe(0);
  // The owner has already refused, so the application is no longer open and the friend's
  // acceptance has no effect on the member count.
  expect(friend.chat('accept', { application: mine[0], text: '' }).code).toBe(10024);
  expect(infoFor(owner, groupId).info.memberCount).toBe(2);
  expect(stranger.heard).toContainEqual([
    'newMessage',
    expect.objectContaining({ elemType: 11, elem: expect.objectContaining({ type: 3, message: '人满了' }) }),
  ]);
  // The refusal report alone gives the applicant an inbox entry for a group never joined.
  const entry = inboxesIn(sandbox.world).of(stranger.account).get(`group_${groupId}`)!;
  // Infinity as the bound covers the whole entry. Its single message is the report, so the secret
  // one was kept out.
  expect([...olderThan(entry, Number.POSITIVE_INFINITY)]).toHaveLength(1);
});

test('a stranger invited by a member joins after an admin and then the stranger have accepted', async () => {
  const groupId = await create();
  // From now on, invitations by plain members need approval.
  owner.chat('setGroupInfo', { groupId, changes: { approveOption: 1 } });
  // Finds the application for this group that the user can see and that is still undecided, which
  // is a handleStatus of 0.
  const ask = (user: AppUser) =>
    user
      .chat('applications')
      .data.list.find(
        (one: { groupId: string; handleStatus: number }) => one.groupId === groupId && !one.handleStatus,
      );
  // The friend is a plain member, so the stranger has to wait (3). The owner is already in the
  // group (2).
  expect(friend.chat('invite', { groupId, ids: [stranger.id, owner.id] }).data).toEqual([
    { userId: stranger.id, result: 3 },
    { userId: owner.id, result: 2 },
  ]);
  // The invited person learns nothing before an administrator has approved.
  expect(ask(stranger)).toBeUndefined();
  expect(owner.chat('accept', { application: ask(owner), text: '' }).code).toBe(0);
  // Still two members: the stranger and the friend who invited are not friends, so approval only
  // opens a second application for the stranger.
  expect(infoFor(owner, groupId).info.memberCount).toBe(2);
  expect(ask(stranger)).toMatchObject({ type: 1, fromUser: friend.id });
  stranger.heard.length = 0;
  expect(stranger.chat('accept', { application: ask(stranger), text: '' }).code).toBe(0);
  // False is the sign for having joined, which admit sends to newcomers only.
  expect(groupEvents(stranger)).toContain(false);
  expect(infoFor(stranger, groupId).info).toMatchObject({ role: 200, memberCount: 3 });
});

test('no one is added if one of the invited people is not allowed to join', async () => {
  const groupId = await create();
  // A block in either direction between the inviter and the invited person bars the invitation.
  sandbox.control.block({ phone: demoPhones.newcomer, target: demoPhones.buyer });
  const secondFriend = accountWith(sandbox.world, demoPhones.secondProvider).imUserId;
  const { data } = owner.chat('invite', { groupId, ids: [secondFriend, stranger.id] });
  // The second friend could have come and gets 0. The stranger is the reason for the failure and
  // gets 4.
  expect(data.map(({ result }: { result: number }) => result)).toEqual([0, 4]);
  expect(infoFor(owner, groupId).info.memberCount).toBe(2);
});

test('removed members are notified of the removal, but get no later messages', async () => {
  const groupId = await create();
  const speak = () =>
    post(sandbox.world, { from: platformSenders.admin, groupId, content: customContent({ type: 'x' }) });
  owner.chat('kick', { groupId, ids: [friend.id] });
  // The tip to the whole group still reaches the removed friend because kick posts it before
  // taking the seat away.
  expect(newsFor(friend)).toEqual(['tip 4', 'report 4']);
  speak();
  expect(friend.heard).toEqual([]);
  expect(friend.chat('membersInfo', { groupId, ids: [friend.id] }).code).toBe(10010);

  // As a friend of the owner, the removed person is back at once, without an application.
  owner.chat('invite', { groupId, ids: [friend.id] });
  friend.heard.length = 0;
  await owner.ask('POST /app/group/dissolve', { imGroupId: groupId });
  // Exactly one event, with left set to true. A plain change event in addition would fail here.
  expect(groupEvents(friend)).toEqual([true]);
  expect(infoFor(owner, groupId).code).toBe(10010);
  expect(stranger.chat('join', { groupId, text: '' }).code).toBe(10010);
});

test('a group always has one owner, who is never muted', async () => {
  const groupId = await create();
  // Long enough that the mute cannot run out during the test, so only the change of owner can end
  // it.
  owner.chat('mute', { groupId, id: friend.id, seconds: 4294967295 });
  const group = groupsIn(sandbox.world).find(groupId)!;
  expect(group.isMuted(friend.account)).toBe(true);
  owner.chat('setGroupInfo', { groupId, changes: { allMuted: true } });
  owner.chat('setGroupInfo', { groupId, changes: { owner: friend.id } });
  const { members } = friend.chat('members', { groupId, nextSeq: '0' }).data;
  // Checks the order as well: the owner leads the first page although the former owner joined
  // earlier.
  expect(members).toMatchObject([
    { userId: friend.id, role: 400, muteUntil: 0 },
    { userId: owner.id, role: 200 },
  ]);
  // The group-wide mute now hits the former owner, who is a plain member, but not the new one,
  // whose personal mute was lifted with the role.
  expect([owner, friend].map(({ account }) => group.isMuted(account))).toEqual([true, false]);

  // The friend owns the group and there is no administrator, so it passes to the longest member
  // left.
  leaveAllGroups(sandbox.world, friend.account);
  expect(group.owner).toBe(owner.account);
  // Nobody is left to take over, so the group is dissolved.
  leaveAllGroups(sandbox.world, owner.account);
  expect(group.isDissolved).toBe(true);
});

test('the member count matches the member list and the public list, and a full group takes no one', async () => {
  const { data: games } = await owner.ask('GET /app/group/community/games');
  const { rows, total } = await owner.ask('GET /app/group/community', { gameId: games[0].gameId });
  expect(total).toBe(games[0].groupCount);
  expect(rows[0]).toMatchObject({ memberCount: 500 });
  // The group has 500 members and is full, so the refusal comes before any application is opened.
  expect(stranger.chat('join', { groupId: rows[0].imGroupId, text: '' }).code).toBe(10014);

  const open = rows.find(({ groupNo }: { groupNo: string }) => groupNo === '80001');
  // The later calls for the member list show that the stranger is in at once, without waiting for
  // a decision.
  expect(stranger.chat('join', { groupId: open.imGroupId, text: '' }).code).toBe(0);
  const seen = new Set<string>();
  // The cursor "0" stands for both the first page and the end, so the page count is needed to let
  // the loop start.
  for (let nextSeq = '0', pages = 0; pages === 0 || nextSeq !== '0'; pages++) {
    const { data } = stranger.chat('members', { groupId: open.imGroupId, nextSeq });
    for (const { userId } of data.members) seen.add(userId);
    nextSeq = data.nextSeq;
  }
  expect(seen.size).toBe(infoFor(stranger, open.imGroupId).info.memberCount);
  // The list was fetched before the stranger joined, hence one more.
  expect(seen.size).toBe(open.memberCount + 1);
});

/**
 * The accounts must differ, because invite drops repeated ids before it checks the limit. For 21,
 * the phone numbers end in 1000 to 1020.
 */
const crowdIds = (count: number) =>
  Array.from({ length: count }, (_, index) => accountWith(sandbox.world, `1360000${1000 + index}`).imUserId);
