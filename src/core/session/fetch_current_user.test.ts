/*
 * Checks against the sandbox backend that, of two overlapping fetches of the user's record, the
 * newer request decides what the cache keeps.
 */
import { expect, test } from 'vitest';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import { loadCurrentUserRecord } from './current_user';
import { fetchCurrentUser } from './fetch_current_user';

test('a late answer does not replace the record from a newer request', async () => {
  const sandbox = await connectSandbox();
  await signIn();
  const release = holdNextAnswer('/user/getInfo');
  const late = fetchCurrentUser();
  await release.reached;
  accountWith(sandbox.world, demoPhones.buyer).phone = '13900001111';
  await fetchCurrentUser();
  // By now `stored` is the newer request's number, so the held answer fails `request > stored` and
  // is not cached.
  release();
  await late;
  expect(loadCurrentUserRecord()).toMatchObject({ phonenumber: '13900001111' });
  await sandbox.stop();
});
