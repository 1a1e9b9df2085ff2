/*
 * Checks that reading a post and deleting a comment cope with a very deep chain of replies.
 */
import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { startSandbox } from '../testing';
import { addComment } from './comments';
import { addMoment } from './moments';

test('a post with thousands of nested replies opens and can be cleared', async () => {
  const sandbox = await startSandbox();
  const buyer = appUser(sandbox, demoPhones.buyer);
  const { account: author } = appUser(sandbox, demoPhones.newcomer);
  const content = '一起吗';
  const moment = addMoment(sandbox.world, { author: buyer.account, content, gameId: '', media: [] });
  const root = addComment(sandbox.world, moment, { author, content });
  // Each reply targets the one before, so the chain is 12,000 deep; code that called itself once
  // per level could run out of stack.
  for (let last = root, left = 12_000; left > 0; left--) {
    last = addComment(sandbox.world, moment, { author, content, targetId: last.id });
  }
  const { data } = await buyer.ask(`GET /app/community/${moment.id}`);
  // Of 12,001 comments the answer holds three, each naming the top-level comment as its root.
  expect(data.comments.map(({ rootId }: { rootId: string }) => rootId)).toEqual([root.id, root.id, root.id]);
  expect(await buyer.ask(`DELETE /app/community/comment/${root.id}`)).toMatchObject({ code: 200 });
  expect(moment.comments).toEqual([]);
  await sandbox.stop();
});
