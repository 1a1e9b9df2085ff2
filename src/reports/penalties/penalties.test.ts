import { expect, test } from 'vitest';
import { moderationStatus, readBanNotice } from './ban_notice';
import { readViolationNotice } from './violation_notice';
import { formatBanDuration, restrictedFeaturesText, violationReasonText } from './violation_texts';

test.each([
  [{}, '登录、大神主页展示、接单', '违反平台规范'],
  [
    { scope: ' community ', reasonLabel: '社区功能限制：发布动态、评论' },
    '发布动态、评论',
    '社区功能限制：发布动态、评论',
  ],
  [{ scope: 'COMMUNITY', reasonLabel: '社区功能限制：', reasonDetail: '刷屏' }, '', '刷屏'],
])('the notice %o names the restricted features and the reason', (json, features, reason) => {
  const notice = readViolationNotice(json);
  expect(restrictedFeaturesText(notice)).toBe(features);
  expect(violationReasonText(notice)).toBe(reason);
});

test('the duration of a penalty as text', () => {
  expect(['forever', '7d', '', '待定'].map(formatBanDuration)).toEqual(['永久', '7 天', '--', '待定']);
});

test('a penalty is read from its notice, unless the notice is empty', () => {
  expect(readBanNotice({ duration: '7d' })).toBeUndefined();
  expect(readBanNotice({ reason: '刷单' })).toMatchObject({ scope: 'account', reason: '刷单' });
  const past = { scope: 'community', banLike: 1, banPost: '0', duration: '7d', expireTime: '1700000000' };
  const notice = readBanNotice(past)!;
  expect(notice).toMatchObject({ scope: 'community', reason: '违反平台规范', restrictedFeatures: '点赞' });
  expect(moderationStatus(notice)).toBe('已到期（即将自动解除）');
  expect(moderationStatus({ ...notice, expireTime: undefined })).toBe('限制中（到期自动解除）');
  expect(moderationStatus({ ...notice, duration: 'forever' })).toBe('永久限制（不会自动解除）');
});
