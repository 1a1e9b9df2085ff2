/*
 * Builds the views of a user that other users get to see. The profile and the relation row share
 * the same public fields, and the row adds how the viewer and the user stand to each other. Both
 * take the viewer first and the user shown second; swapping them would reverse the relation.
 */
import { type Account, accountsIn } from '../accounts';
import { relationsIn } from '../follows/relations';
import { vipLevelOf } from '../member/memberships';
import { refuse } from '../routes';
import type { World } from '../world';

/** The public fields of a user. */
const publicFields = (world: World, account: Account) => ({
  imUserId: account.imUserId,
  username: account.username,
  nickname: account.nickname,
  avatar: account.avatar,
  bio: account.bio,
  sex: account.sex,
  age: ageOf(world, account),
  province: account.province,
  city: account.city,
  user_level: account.userLevel,
  vip_level: vipLevelOf(world, account),
  is_premium_id: account.premiumLevel !== '',
  premium_level: account.premiumLevel,
  profile_tags: account.tags,
  profile_card_cover: account.profileCardCover,
  moments_cover: account.momentsCover,
});

/**
 * The id is called `id` here but `userId` in `relationRow`, so the two results are not
 * interchangeable.
 */
export const publicUser = (world: World, viewer: Account, account: Account) => ({
  id: account.id,
  ...publicFields(world, account),
  isSelf: viewer.id === account.id,
});

/** The relation of `viewer` to another user. */
export function standing(world: World, viewer: Account, account: Account) {
  // `follows` is asked in both directions, while block, remark and close friend are read only from
  // the viewer's side.
  const relations = relationsIn(world);
  return {
    following: relations.follows(viewer, account),
    followedBy: relations.follows(account, viewer),
    mutual: relations.areMutual(viewer, account),
    blocked: relations.hasBlocked(viewer, account),
    remark: relations.remarkFor(viewer, account) || null,
    care: relations.isCloseFriend(viewer, account),
  };
}

/** A row in a list of relations. */
export const relationRow = (world: World, viewer: Account, account: Account) => ({
  userId: account.id,
  ...publicFields(world, account),
  ...standing(world, viewer, account),
  isSelf: viewer.id === account.id,
  official: account.official,
});

/** Finds a user by account id or chat user id. */
export const accountWithAnyId = (world: World, id: string): Account =>
  accountsIn(world).find(id.trim()) ??
  accountsIn(world).withImUserId(id.trim()) ??
  refuse('该用户不存在或账号已注销');

/**
 * Whole years by the world's clock, or null without a birthday. The time lived is divided by the
 * average length of a Gregorian year and rounded down: 7,000 days / 365.2425 is about 19.17, which
 * gives 19.
 */
function ageOf(world: World, { birthday }: Account): number | null {
  if (!birthday) return null;
  const years = new Date(world.now()).getTime() - new Date(birthday).getTime();
  return Math.floor(years / (365.2425 * 86_400_000));
}
