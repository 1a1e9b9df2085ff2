/*
 * Loads three community lists as the buyer, before and after youth mode is forced on, and checks
 * who wrote each post and whether it is marked as visible to youths.
 */
import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { accountWith } from '../control';
import { startSandbox } from '../testing';

test('in youth mode, all lists show only recommended posts of others', async () => {
  const sandbox = await startSandbox();
  const buyer = appUser(sandbox, demoPhones.buyer);
  const { id, username } = accountWith(sandbox.world, demoPhones.provider);
  const lists = [
    ['GET /app/community/page', {}],
    ['GET /app/community/userPage', { userId: id }],
    ['GET /app/community/search', { userId: username }],
  ] as const;
  // Gives one boolean per list. The buyer's own posts pass without the mark, and an empty list
  // counts as true.
  const shown = async () => {
    const answers = await Promise.all(lists.map(([route, fields]) => buyer.ask(route, fields)));
    return answers.map(({ rows }: { rows: { userId: string; youthVisible: number }[] }) =>
      rows.every(({ userId, youthVisible }) => userId === buyer.account.id || youthVisible === 1),
    );
  };
  // Proves that each list starts with at least one unmarked post by somebody else, without which
  // the last check would show nothing.
  expect(await shown()).toEqual([false, false, false]);
  sandbox.control.youthAccount({ phone: demoPhones.buyer, forced: true });
  expect(await shown()).toEqual([true, true, true]);
  await sandbox.stop();
});
