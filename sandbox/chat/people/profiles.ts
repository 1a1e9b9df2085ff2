import type { Profile } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { relationsIn } from '../../follows/relations';
import { providerOf, serviceTypesOf } from '../../providers/providers';
import type { World } from '../../world';
import { gatewayIn } from '../gateway';
import { profileWatchesIn } from './presence';

/** The profile of a person as `viewer` sees it. */
export function chatProfile(world: World, viewer: Account, account: Account): Profile {
  const provider = providerOf(world, account);
  const services = provider ? serviceTypesOf(provider) : [];
  return {
    userId: account.imUserId,
    nickname: account.nickname,
    faceUrl: account.avatar,
    signature: account.bio,
    friendRemark: relationsIn(world).remarkFor(viewer, account),
    customInfo: services.length
      ? { svc: services.map((type) => (type === 'COMPANION' ? 'P' : 'C')).join('') }
      : {},
  };
}

/** Must be called after a change of a profile that the chat shows. */
export function tellOfProfile(world: World, account: Account) {
  const gateway = gatewayIn(world);
  gateway.tell(account, ['selfChanged', chatProfile(world, account, account)]);
  for (const watcher of profileWatchesIn(world).of(account)) {
    if (watcher !== account)
      gateway.tell(watcher, ['profilesChanged', [chatProfile(world, watcher, account)]]);
  }
}
