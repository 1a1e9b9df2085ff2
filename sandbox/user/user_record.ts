import type { Account } from '../accounts';
import { vipLevelOf } from '../member/memberships';
import { beansOf, yuanText } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { walletsIn } from '../wallet/wallets';
import type { World } from '../world';

/** The user's own record. */
export const userRecord = (world: World, account: Account) => ({
  id: account.id,
  imUserId: account.imUserId,
  username: account.username,
  isPremiumId: account.premiumLevel !== '',
  premiumLevel: account.premiumLevel,
  nickname: account.nickname,
  avatar: account.avatar,
  phonenumber: account.phone,
  sex: account.sex,
  bio: account.bio,
  province: account.province,
  city: account.city,
  address: account.address,
  birthday: account.birthday || null,
  profileCardCover: account.profileCardCover,
  momentsCover: account.momentsCover,
  user_level: account.userLevel,
  vip_level: vipLevelOf(world, account),
  profile_tags: account.tags,
  balance: yuanText(ledgerIn(world).balanceOf(beansOf(account))),
  walletStatus: walletsIn(world).of(account).status,
  fundPasswordSet: account.fundPasswordHash !== '',
});
