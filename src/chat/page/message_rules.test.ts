import { expect, test } from 'vitest';
import { canReEditRevoked, canReply, canRevoke, menuAllowed } from './message_rules';
import { sampleMessage } from './testing';

const secondsAgo = (seconds: number) => new Date(Date.now() - seconds * 1000);
const own = { isSelf: true, text: '好' } as const;

test('own messages can be recalled and edited again for two minutes', () => {
  expect(canRevoke(sampleMessage({ ...own, time: secondsAgo(119) }))).toBe(true);
  expect(canRevoke(sampleMessage({ ...own, time: secondsAgo(121) }))).toBe(false);
  expect(canRevoke(sampleMessage({ ...own, status: 'failed' }))).toBe(false);
  const revoked = { ...own, status: 'revoked' } as const;
  expect(canReEditRevoked(sampleMessage({ ...revoked, time: secondsAgo(119) }))).toBe(true);
  expect(canReEditRevoked(sampleMessage({ ...revoked, time: secondsAgo(121) }))).toBe(false);
  expect(canReEditRevoked(sampleMessage({ ...revoked, kind: 'image' }))).toBe(false);
});

test.each([
  // payload, has a menu, can be answered
  [{ type: 'px_sticker' }, true, true],
  [{ type: ' PX_GIFT ' }, false, false],
  [{ type: 'px_order_quote' }, false, true],
  [{ schema: 'orvendi.biz.notice.v1' }, false, false],
])('%j', (payload, menu, answer) => {
  const message = sampleMessage({ kind: 'custom', payload, isFromPlatform: true });
  expect([menuAllowed(message), canReply(message)]).toEqual([menu, answer]);
});
