import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { presence } from '@/people/presence';
import { socialRelations } from '@/people/social_relations';
import { startSocialSession } from '@/people/social_session';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { findUserById, showContactActions } from './contact_actions';
import { ContactsScreen } from './contacts_screen';

let sandbox: Sandbox;
let screen: ContactsScreen;
beforeAll(async () => {
  sandbox = await connectSandbox();
  startSocialSession();
  await enterChat();
  screen = new ContactsScreen(new ScreenScope());
  await screen.load();
});
afterAll(async () => {
  screen.scope.close();
  await sandbox.stop();
});

const names = () => screen.foundPeople.map(({ nickname }) => nickname);

/** Answers the sheet or dialog that opens next. */
async function answer(give: (props: { options?: { title: string; value: unknown }[] }) => unknown) {
  await vi.waitFor(() => expect(stack.top).toBeDefined());
  const { top } = stack;
  top!.close(give(top!.params as never));
  await vi.waitFor(() => expect(stack.top).not.toBe(top));
}
const choose = (title: string) =>
  answer(({ options }) => options?.find((option) => option.title === title)?.value);

test('people who come online move to the top, but not while the user has scrolled down', async () => {
  await vi.waitFor(() => expect(names()).toHaveLength(6));
  const { phone, imUserId } = accountWith(sandbox.world, demoPhones.secondProvider);
  sandbox.control.setPresence({ phone });
  await vi.waitFor(() => expect(names()[0]).not.toBe('阿野'));
  screen.scrolls(300);
  const before = names();
  sandbox.control.setPresence({ phone, devices: ['iPhone'] });
  await vi.waitFor(() => expect(presence.isOnline(imUserId)).toBe(true));
  expect(names()).toEqual(before);
  screen.scrolls(0);
  await vi.waitFor(() => expect(names().indexOf('阿野')).toBeLessThan(before.indexOf('阿野')));
});

test('the search includes remarks and is cleared with a change of tab', () => {
  screen.type(' 教练 ');
  expect(names()).toEqual(['阿野']);
  screen.select('groups');
  screen.type('小院');
  expect(screen.foundGroups.map(({ name }) => name)).toEqual(['南枝的小院']);
  screen.select('close');
  expect(names()).toEqual(['小满']);
  screen.select('mutual');
});

test('an empty remark removes the old one, closing the sheet changes nothing, and an unfollowed user leaves the list', async () => {
  const friend = () => screen.people.find(({ nickname }) => nickname === '阿野')!;
  const closed = showContactActions(screen.scope, friend());
  await choose('修改备注');
  await answer(() => undefined);
  await closed;
  expect(friend().remark).toBe('阿野教练');

  const cleared = showContactActions(screen.scope, friend());
  await choose('修改备注');
  await answer(() => '');
  await cleared;
  expect([friend().remark, toasts.current?.text]).toEqual([undefined, '操作成功']);

  const unfollowed = showContactActions(screen.scope, friend());
  await choose('取消关注');
  await answer(() => true);
  await unfollowed;
  expect(names()).not.toContain('阿野');
});

test('a user is found by their visible ID', async () => {
  const { id, username } = accountWith(sandbox.world, demoPhones.provider);
  const found = findUserById(screen.scope);
  await answer(() => username);
  await vi.waitFor(() => expect(stack.top?.params).toMatchObject({ userId: id }));
  stack.top!.close();
  await found;
});

test('with thousands of friends, the first are shown before the last have loaded', async () => {
  const { control } = sandbox;
  for (let place = 0; place < 2000; place++) {
    control.follow({ phone: demoPhones.provider, target: `1360000${1000 + place}` });
  }
  await enterChat(demoPhones.provider);
  await vi.waitFor(() => expect(socialRelations.mutualFollows.length).toBeGreaterThan(0));
  expect(socialRelations.mutualFollows.length).toBeLessThan(1000);
});
