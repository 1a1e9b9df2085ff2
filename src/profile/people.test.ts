import { when } from 'mobx';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { setConversationMuted } from '@/chat_service/conversations/conversation_operations';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { newFollowers } from '@/people/new_followers';
import { openProviderPage } from '@/people/person_pages';
import { loadFollowPage } from '@/people/relation_lists';
import { socialRelations } from '@/people/social_relations';
import { queryUserWithRelation } from '@/people/user_api';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { ContactsScreen } from './contacts/contacts_screen';
import { FollowsScreen } from './follows/follows_screen';
import { UserPageScreen } from './user_page/user_page_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat(demoPhones.provider);
});
afterAll(() => sandbox.stop());

test('new followers come first while the page is open, and the filter finds users on later pages', async () => {
  const scope = new ScreenScope();
  const follows = new FollowsScreen(scope, 'fans');
  await follows.load();
  expect([follows.people.length > 0, follows.newCount]).toEqual([true, 0]);
  follows.select('follows');
  const [fan] = follows.people;
  newFollowers.take([fan?.imUserId ?? 'x'], true);
  follows.select('fans');
  expect([follows.newFans.size, newFollowers.unseen.size]).toEqual([1, 0]);

  const { rows } = await lastPageOf(follows);
  const last = rows.at(-1)!;
  const again = new FollowsScreen(new ScreenScope(), 'fans');
  await again.load();
  again.type(last.username);
  await when(() => again.people.length > 0);
  expect(again.people[0]?.username).toBe(last.username);
});

async function lastPageOf({ list }: FollowsScreen) {
  while (list.hasMore) await list.loadMore();
  return list;
}

test('following and blocking update the user page at once', async () => {
  const buyer = accountsIn(sandbox.world).withPhone(demoPhones.newcomer)!;
  const card = new UserPageScreen(new ScreenScope(), buyer.id);
  await card.load();
  const before = card.user!.following;
  await card.toggleFollow();
  expect(card.user?.following).toBe(!before);
  await card.toggleBlocked();
  expect(card.user?.blocked).toBe(true);
  expect(card.isMuted).toBe(false);
  await card.toggleMuted();
});

test('the user can open their own page', async () => {
  const { id } = accountsIn(sandbox.world).withPhone(demoPhones.provider)!;
  const card = new UserPageScreen(new ScreenScope(), id);
  await card.load();
  expect([card.isOwn, card.user?.nickname]).toEqual([true, '南枝']);
});

test('a known user can be followed while their page still loads', async () => {
  const { id } = accountsIn(sandbox.world).withPhone(demoPhones.secondProvider)!;
  const known = await queryUserWithRelation({ id });
  sandbox.control.slowOrigin({ ms: 300 });
  const card = new UserPageScreen(new ScreenScope(), id, known);
  void card.load();
  await card.toggleFollow();
  sandbox.control.slowOrigin({ ms: 0 });
  await when(() => !card.scope.isBusy('user'));
  expect(card.user?.following).toBe(!known.following);
});

test('the page of a user shows that their chat is muted, even if the chat is not loaded', async () => {
  await when(() => conversationStore.conversations.length > 0);
  const chat = conversationStore.conversations.find(({ type }) => type === 'c2c')!;
  await setConversationMuted(chat, true);
  conversationStore.conversations = [];
  const { id } = accountsIn(sandbox.world).withImUserId(chat.targetId)!;
  const card = new UserPageScreen(new ScreenScope(), id);
  await card.load();
  await when(() => card.isMuted);
});

test('a failed request neither ends the list of followers nor hides a relation', async () => {
  const { list } = new FollowsScreen(new ScreenScope(), 'fans');
  await list.refresh();
  const { length } = list.rows;
  sandbox.control.refuse({ path: '/chat/followList' });
  await list.loadMore();
  expect([list.rows.length, !!list.moreFailure]).toEqual([length, true]);
  await list.loadMore();
  expect(list.rows.length).toBeGreaterThan(length);

  sandbox.control.refuse({ path: '/app/follow/status' });
  const card = new UserPageScreen(new ScreenScope(), list.rows[0]!.id);
  await card.load();
  await when(() => card.user?.followedBy === true);
});

test('unknown facts about a user are not shown', async () => {
  const { id, imUserId } = accountsIn(sandbox.world).withPhone(demoPhones.buyer)!;
  const [listed] = (await loadFollowPage('followers')).rows.filter((fan) => fan.imUserId === imUserId);
  sandbox.control.refuse({ path: '/app/follow/status' });
  const card = new UserPageScreen(new ScreenScope(), id, { ...listed!, userLevel: undefined });
  await card.load();
  expect([card.user?.nickname, card.isWhole]).toEqual([listed!.nickname, false]);
  await when(() => card.isWhole);
  expect(card.user).toMatchObject({ followedBy: true, userLevel: expect.any(Number) });
});

test('the chat opens a provider page while the name is still loading', async () => {
  const { imUserId, username } = accountsIn(sandbox.world).withPhone('13600002990')!;
  sandbox.control.slowOrigin({ ms: 300 });
  void socialRelations.resolveRelations([imUserId]);
  void openProviderPage(imUserId);
  await when(() => stack.top !== undefined);
  sandbox.control.slowOrigin({ ms: 0 });
  expect(stack.top?.params).toEqual({ publicUserId: username });
});

test('the chat opens a provider page under a premium ID bought since', async () => {
  const { imUserId } = accountsIn(sandbox.world).withPhone(demoPhones.secondProvider)!;
  await socialRelations.resolveRelations([imUserId]);
  sandbox.control.takePremiumId({ phone: demoPhones.secondProvider, username: '51888' });
  void openProviderPage(imUserId);
  await expect.poll(() => stack.top?.params).toEqual({ publicUserId: '51888' });
});

test('the chat opens a known provider under the old name if the backend is slow', async () => {
  const { imUserId, username } = accountsIn(sandbox.world).withPhone(demoPhones.provider)!;
  await socialRelations.resolveRelations([imUserId]);
  sandbox.control.slowOrigin({ ms: 60_000 });
  void openProviderPage(imUserId);
  await expect.poll(() => stack.top?.params).toEqual({ publicUserId: username });
  sandbox.control.slowOrigin({ ms: 0 });
});

test('groups that fail to load are not shown as empty, and are retried', async () => {
  sandbox.control.refuse({ path: '/chat/joinedGroups' });
  const contacts = new ContactsScreen(new ScreenScope());
  contacts.select('groups');
  await when(() => contacts.failure !== undefined);
  await when(() => contacts.foundGroups.length > 0);
  await when(() => contacts.failure === undefined);
});
