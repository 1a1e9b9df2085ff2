/*
 * Serves the preset picture lists and the profile update. For an update, each reader in `fields`
 * whose name occurs in the request checks its value and returns the account properties to set, or
 * refuses. The account changes only after all readers have finished, so one bad value leaves the
 * whole profile as it was.
 */
import { faultOfName } from '../../src/people/nickname';
import type { Account } from '../accounts';
import { tellOfProfile } from '../chat/people/profiles';
import { isOwnFile } from '../files';
import { earnGrowth } from '../member/growth';
import { anyone, type Routes, refuse, textFrom } from '../routes';
import { userRecord } from '../user/user_record';
import type { World } from '../world';
import { addressOfPicture, presetImages } from './preset_images';

export const profileRoutes: Routes = {
  'GET /app/avatar/defaults': anyone(({ world }) => presetImages(world, 'avatar')),

  'GET /app/decorCover/list': anyone(({ world, text }) =>
    presetImages(world, text('sceneType') === 'moments' ? 'moments' : 'profile_card'),
  ),

  /** Missing fields stay unchanged. */
  'PUT /app/user/profile': ({ world, me, sent }) => {
    // Goes by the names in `fields`, so other properties of the request never reach the account.
    const changes = Object.entries(fields).filter(([name]) => sent[name] !== undefined);
    if (!changes.length) refuse('没有需要更新的资料');
    const looks = changes.map(([name, read]) => read(sent[name], world));
    Object.assign(me, ...looks);
    tellOfProfile(world, me);
    if (me.nickname && me.avatar && me.birthday && me.sex !== '2') earnGrowth(world, me, 'complete_profile');
    return userRecord(world, me);
  },
};

type Field = (value: unknown, world: World) => Partial<Account>;

const textField =
  (name: 'bio' | 'province' | 'city' | 'address', limit: number): Field =>
  (value) => {
    const text = textFrom(value).trim();
    // Spreading counts code points, so an emoji that has a `length` of 2 counts as one character.
    return [...text].length > limit ? refuse('资料内容过长') : { [name]: text };
  };

const pictureField =
  (name: 'avatar' | 'profileCardCover' | 'momentsCover'): Field =>
  (value, world) => {
    const text = textFrom(value);
    // Digits alone are taken as a picture id, and other text as a URL. An empty value or an
    // unknown id gives no URL and is refused, so a picture can be replaced but not removed.
    const url = /^\d+$/.test(text) ? addressOfPicture(world, text) : text;
    return url && isOwnFile(world, url) ? { [name]: url } : refuse('图片不存在，请重新选择');
  };

const fields: Record<string, Field> = {
  nickname: (value) => {
    const nickname = textFrom(value).trim();
    if (!nickname || [...nickname].length > 30) refuse('昵称应为 1–30 个字');
    const fault = faultOfName(nickname);
    return fault ? refuse(fault) : { nickname };
  },
  sex: (value) => (/^[012]$/.test(String(value)) ? { sex: value as Account['sex'] } : refuse('性别不正确')),
  birthday: (value, world) => {
    const birthday = textFrom(value);
    // A month such as 13 fits the pattern but parses to NaN, which makes the comparison false. An
    // empty string is accepted below and clears the birthday.
    const isDay = /^(19|20)\d\d-\d\d-\d\d$/.test(birthday) && Date.parse(birthday) < world.now();
    return isDay || !birthday ? { birthday } : refuse('生日不正确');
  },
  profileTags: (value) => {
    const tags = Array.isArray(value) ? value.map(textFrom) : refuse('标签不正确');
    return tags.length > 4 || tags.some((tag) => [...tag].length > 6) ? refuse('标签过多或过长') : { tags };
  },
  province: textField('province', 50),
  city: textField('city', 50),
  address: textField('address', 200),
  bio: textField('bio', 500),
  avatar: pictureField('avatar'),
  profileCardCover: pictureField('profileCardCover'),
  momentsCover: pictureField('momentsCover'),
};
