/*
 * Tests `answerApplicantChatCall` against a sandbox server, signed in as the demo HR account. The
 * tests share this session and the navigation stack, so the first one needs a stack without an
 * open chat when it starts.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { fetchHrApplications } from '@/staff/hr_desk/hr_api';
import { stack } from '@/ui_kit/navigation/stack';
import { demoPhones } from '../../../../sandbox/accounts';
import { appUser } from '../../../../sandbox/chat/people/app_user';
import type { Sandbox } from '../../../../sandbox/server';
import { answerApplicantChatCall } from './applicant_chat_call';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.hr);
});
afterAll(() => sandbox.stop());

/**
 * A page that passes both checks, so that only the arguments decide the result.
 */
const shown = { isAtHome: true, isShown: () => true };

test('a workbench opens the chat with an applicant, unless it was closed meanwhile', async () => {
  const applicant = appUser(sandbox, '13600001113').account;
  const { id } = (await fetchHrApplications(1, applicant.username)).rows[0]!;
  expect(
    await answerApplicantChatCall([{ applicationId: id }], { isAtHome: true, isShown: () => false }),
  ).toEqual({
    opened: false,
    error: 'page_closed',
  });
  // Must come before the successful call, which puts the chat on the stack.
  expect(stack.top).toBeUndefined();
  expect(await answerApplicantChatCall([{ applicationId: id }], shown)).toEqual({ opened: true });
  expect(stack.top?.params).toMatchObject({ name: applicant.nickname });
});

// `2 ** 60` is beyond the safe integers, and the long text has 20 digits where 19 are allowed. The
// number 42 is well-formed, so it fails only at the lookup.
test.each([
  [[], 'invalid_arguments'],
  [[{ applicationId: '42', more: 1 }], 'invalid_arguments'],
  [[{ applicationId: '0123' }], 'invalid_arguments'],
  [[{ applicationId: 2 ** 60 }], 'invalid_arguments'],
  [[{ applicationId: '12345678901234567890' }], 'invalid_arguments'],
  [[{ applicationId: 42 }], 'authorization_failed'], // does not exist
])('%j: %s', async (args, error) => {
  expect(await answerApplicantChatCall(args, shown)).toEqual({ opened: false, error });
});
