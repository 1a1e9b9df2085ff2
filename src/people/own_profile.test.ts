import { describe, expect, test } from 'vitest';
import { pickDefaultCover, readPresetImages } from './image_catalogue';
import {
  buildProfileChangeSet,
  draftOf,
  normalizeProfileTags,
  readOwnProfile,
  validateProfileDraft,
} from './own_profile';

describe('user records in all known formats', () => {
  test.each([
    [{ nickname: '', nickName: '旧名' }, { nickname: '' }],
    [{ nickname: null, nickName: ' 旧名 ' }, { nickname: '旧名' }],
    [{ sex: 0 }, { sex: 'male' }],
    [{ gender: ' FEMALE ' }, { sex: 'female' }],
    [{ sex: '2' }, { sex: 'secret' }],
    [{ birthday: '2001-07-16 23:30:00' }, { birthday: '2001-07-16' }],
    [{ birthDate: '2001-07-16T23:30:00Z' }, { birthday: '2001-07-16' }],
    [{ birthday: '0987-03-05' }, { birthday: '0987-03-05' }],
    [{ birthday: Date.parse('2001-07-16T00:00:00+08:00') }, { birthday: '2001-07-16' }],
    [{ birthday: '0' }, { birthday: '' }],
    [{ birthday: '十六' }, { birthday: '' }],
    [{ profile_tags: '["一","二","三","四","五"]' }, { tags: ['一', '二', '三', '四'] }],
    [{ tags: '一, 二,一,,太长的一个标签' }, { tags: ['一', '二'] }],
    [
      { user_level: '12', vip_level: 'x' },
      { userLevel: 12, vipLevel: 0 },
    ],
    [{ is_premium_id: 'Y' }, { isPremiumId: true }],
  ])('%j', (record, values) => {
    expect(readOwnProfile(record)).toMatchObject(values);
  });

  test.each([
    [{ avatar: 'https://a.example/1.png' }, { url: 'https://a.example/1.png', ossId: undefined }],
    [
      { avatar: 'ftp://a.example/1.png', avatarOssId: 5 },
      { url: undefined, ossId: '5' },
    ],
    [{ avatar: '1938475610293847561' }, { url: undefined, ossId: '1938475610293847561' }],
    [{ faceUrl: { download_url: 'http://a.example/1.png' } }, { url: 'http://a.example/1.png' }],
  ])('picture %j', (record, picture) => {
    expect(readOwnProfile(record).pictures.avatar).toEqual(picture);
  });
});

const profile = draftOf(readOwnProfile({ nickname: '阿豪', bio: '你好', sex: '0', tags: ['夜猫子'] }));

test.each([
  [{ nickname: '  ' }, '昵称不能为空'],
  [{ nickname: ` ${'👾'.repeat(30)} ` }, undefined],
  [{ nickname: '名'.repeat(31) }, '昵称不能超过 30 个字'],
  [{ address: '路'.repeat(201) }, '详细地址不能超过 200 个字'],
  [{ tags: ['一，二'] }, '标签不能包含逗号或换行'],
  [{ tags: ['七个字的标签啊'] }, '单个标签不能超过 6 个字'],
])('%j is %s', (change, fault) => {
  expect(validateProfileDraft({ ...profile, ...change })).toBe(fault);
});

test('valid tags are kept without duplicates, up to four', () => {
  expect(normalizeProfileTags([' 一 ', '一', '', 'a,b', '二', '三', '四', '五'])).toEqual([
    '一',
    '二',
    '三',
    '四',
  ]);
});

test('only changed fields are sent', () => {
  const draft = { ...profile, bio: ' 在线 ', birthday: '2001-07-16', tags: [] };
  expect(buildProfileChangeSet(draft, profile)).toEqual({
    bio: '在线',
    birthday: '2001-07-16',
    profileTags: [],
  });
  expect(buildProfileChangeSet(profile, profile)).toEqual({ nickname: '阿豪' });
});

test('presets are sorted by position and then id, and those that cannot be shown are left out', () => {
  const url = 'https://a.example/1.png';
  const images = readPresetImages([
    { id: 10, url, sort: 1 },
    { id: 9, url, sort: '1', oss_id: ' 7 ' },
    { id: 1, url: 'ftp://a.example/1.png' },
    { id: 3, url, sort: 'x', ossId: '', oss_id: '7' },
    'nonsense',
  ]);
  expect(images.map(({ id, ossId }) => [id, ossId])).toEqual([
    ['3', undefined],
    ['9', '7'],
    ['10', undefined],
  ]);
  // 'ab' gives 97 × 31 + 98.
  expect(pickDefaultCover([...images].reverse(), 'ab')).toBe(images[3105 % 3]);
  expect(pickDefaultCover([], 'ab')).toBeUndefined();
});
