/*
 * Plays follows, blocks, remarks and searches through the backend routes and the chat, and checks
 * that both agree. Users act through `ask` for the backend and `chat` for the chat, and `heard`
 * collects the events that reach them. Each test starts its own sandbox, so changes to relations
 * don't leak into the next one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones, demoUsernames } from '../accounts';
import { type AppUser, appUser } from '../chat/people/app_user';
import type { Sandbox } from '../server';
import { startSandbox } from '../testing';

let sandbox: Sandbox;
let buyer: AppUser;
let newcomer: AppUser;
beforeEach(async () => {
  sandbox = await startSandbox();
  buyer = appUser(sandbox, demoPhones.buyer);
  newcomer = appUser(sandbox, demoPhones.newcomer);
});
afterEach(() => sandbox.stop());

const following = (user: AppUser) => user.chat('followList', { list: 'following', cursor: '' }).data.profiles;
/**
 * Empties the list while reading, so each call returns the events since the last one. The profiles
 * in the middle are skipped; `followersChanged` keeps its flag, and for other events the missing
 * flag leaves a space that is trimmed.
 */
const eventsOf = ({ heard }: AppUser) =>
  heard.splice(0).map(([name, , added]) => [name, added].join(' ').trim());

test('a follow notifies both users, and is the same in backend and chat', async () => {
  const { data: status } = await newcomer.ask('POST /app/follow', { targetUserId: buyer.account.id });
  expect(status).toMatchObject({ following: true, followedBy: false, mutual: false });
  expect([eventsOf(newcomer), eventsOf(buyer)]).toEqual([['followingChanged'], ['followersChanged true']]);

  // Sent twice on purpose: the newcomer must hear of one follow. The target is a chat id here and
  // an account id above, and both are accepted.
  await buyer.ask('POST /app/follow', { targetUserId: newcomer.id });
  await buyer.ask('POST /app/follow', { targetUserId: newcomer.id });
  expect(eventsOf(newcomer)).toEqual(['followersChanged true', 'mutualChanged']);
  expect(following(newcomer)).toMatchObject([{ userId: buyer.id, nickname: '阿豪' }]);
  expect(await newcomer.ask('GET /app/follow/mutual')).toMatchObject({
    total: 1,
    rows: [{ imUserId: buyer.id, username: buyer.account.username, mutual: true }],
  });

  await buyer.ask('POST /app/follow/cancel', { targetUserId: newcomer.account.id });
  // The pair was mutual until now, so the end of one follow also reports the end of that.
  expect(eventsOf(newcomer)).toEqual(['followersChanged false', 'mutualChanged']);
  expect(newcomer.chat('followList', { list: 'mutual' }).data.profiles).toEqual([]);
});

test('a block suspends the relation until it is removed', async () => {
  const friend = appUser(sandbox, demoPhones.provider);
  const targetUserId = friend.account.id;
  await buyer.ask('POST /app/follow/block', { targetUserId });
  expect(eventsOf(buyer)).toContain('relationsInvalidated');
  // The friend hears `mutualChanged` because the two follow each other at the start. The order of
  // the events is left open.
  expect(eventsOf(friend)).toEqual(
    expect.arrayContaining(['followersChanged false', 'followingChanged', 'mutualChanged']),
  );
  expect(buyer.chat('blacklist').data[0]).toMatchObject({ userId: friend.id });
  expect((await buyer.ask('GET /app/follow/blacklist')).rows[0]).toMatchObject({
    blocked: true,
    mutual: false,
  });
  // The two refusals differ: the blocked user learns of the block, while the blocker is asked to
  // lift it first.
  expect((await friend.ask('POST /app/follow', { targetUserId: buyer.id })).msg).toBe('你已被对方拉黑');
  expect((await buyer.ask('POST /app/follow', { targetUserId })).msg).toContain('请先移出黑名单');

  await buyer.ask('POST /app/follow/unblock', { targetUserId });
  // The follow has to be made again, as lifting the block doesn't restore it.
  expect((await buyer.ask('POST /app/follow', { targetUserId })).data.following).toBe(true);
});

test('remarks and close friends show in all lists', async () => {
  const targetUserId = newcomer.account.id;
  await buyer.ask('PUT /app/follow/remark', { targetUserId, remark: ' 小新 ' });
  await buyer.ask('POST /app/follow/care', { targetUserId, care: true });
  expect(buyer.heard.at(-1)).toMatchObject(['friendInfoChanged', [{ friendRemark: '小新' }]]);
  // An unknown id is left out of the answer rather than failing the request, so one row comes back
  // for two ids.
  const { data: rows } = await buyer.ask('POST /app/follow/overlay', { imUserIds: [newcomer.id, 'nobody'] });
  expect(rows).toMatchObject([{ remark: '小新', care: true }]);
  expect((await buyer.ask('GET /app/follow/care/users')).data[0]).toMatchObject({
    username: demoUsernames.newcomer,
  });
  // A remark belongs to the user who wrote it, so the newcomer sees none for the buyer.
  expect(
    (await newcomer.ask('GET /app/follow/status', { targetUserId: buyer.account.id })).data.remark,
  ).toBeNull();
});

test('2,000 followers are listed once each, although some leave and return meanwhile', () => {
  const provider = appUser(sandbox, demoPhones.provider);
  const seen: string[] = [];
  let cursor = '';
  do {
    const { data } = provider.chat('followList', { list: 'followers', cursor });
    seen.push(...data.profiles.map(({ userId }: { userId: string }) => userId));
    cursor = data.nextCursor;
    // Changes the list between two pages, once exactly 100 followers have been read. One leaves
    // and another joins, which would shift the rows under a cursor that merely counted them.
    if (seen.length === 100) {
      sandbox.control.unfollow({ phone: '13600002999', target: demoPhones.provider });
      sandbox.control.follow({ phone: demoPhones.newcomer, target: demoPhones.provider });
    }
  } while (cursor);
  expect(seen.length).toBeGreaterThan(2000);
  // Equal sizes prove that nobody was listed twice.
  expect(new Set(seen).size).toBe(seen.length);
});

// Covers the username, the account id, a username with spaces around it, and a number that must
// find nobody.
test.each([
  ['GET /app/user/query', { username: demoUsernames.provider }, '南枝'],
  ['GET /app/user/query', { id: '1893745120986431002' }, '南枝'],
  ['GET /app/search/users', { userId: ` ${demoUsernames.provider} ` }, '南枝'],
  ['GET /app/search/users', { userId: '1380000' }, undefined],
])('%s finds users by %o', async (route, fields, nickname) => {
  // Without a match there may be no data at all, so the nickname is read optionally and comes out
  // as undefined.
  expect((await buyer.ask(route, fields)).data?.nickname).toBe(nickname);
});
