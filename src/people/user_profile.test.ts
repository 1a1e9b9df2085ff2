import { expect, test } from 'vitest';
import { readFollowStatus, readProfileTags, readRelationProfile, readUserProfile } from './user_profile';

test('a user is read with both spellings of the keys', () => {
  const user = readUserProfile({
    id: ' 1893745120986431001 ',
    imUserId: ' ',
    age: '25.0',
    vip_level: 3,
    moments_cover: null,
    momentsCover: 'https://a/b.webp',
    is_premium_id: 'YES',
    remark: '内部备注',
    following: true,
  });
  expect(user).toMatchObject({
    id: '1893745120986431001',
    imUserId: '1893745120986431001',
    age: undefined,
    vipLevel: 3,
    momentsCover: 'https://a/b.webp',
    isPremiumId: true,
    remark: undefined,
    following: false,
  });
  expect(
    readRelationProfile({ userId: '7', following: 'TRUE', remark: '老王', is_premium_id: 2 }),
  ).toMatchObject({
    id: '7',
    following: true,
    remark: '老王',
    isPremiumId: true,
  });
});

test('a user without an id is invalid', () => {
  expect(() => readUserProfile({ userId: '7' })).toThrow('用户资料缺少 id');
  expect(() => readRelationProfile({ id: '7' })).toThrow('用户资料缺少 userId');
  expect(() => readFollowStatus({ targetUserId: ' ', following: true })).toThrow('用户资料缺少 targetUserId');
  expect(() => readFollowStatus([])).toThrow('关注状态格式异常');
});

test.each([[['上分', null, ' 666 ']], ['["上分", 666]'], ['上分, 666,']])(
  'tags are read from %j',
  (value) => {
    expect(readProfileTags(value)).toEqual(['上分', '666']);
  },
);
