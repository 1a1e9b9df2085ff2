/*
 * Changes who follows, blocks or remarks whom, and tells the chat clients concerned. Each function
 * changes the relation first and sends events afterwards, because the events describe the new
 * state.
 */
import type { Account } from '../accounts';
import { gatewayIn } from '../chat/gateway';
import { chatProfile } from '../chat/people/profiles';
import { refuse } from '../routes';
import type { World } from '../world';
import { relationsIn } from './relations';

/** Changes to the relation between two users. The chat notifies both. */
export function follow(world: World, me: Account, target: Account) {
  const relations = relationsIn(world);
  if (relations.hasBlocked(me, target)) refuse('该用户在你的黑名单中，请先移出黑名单');
  if (relations.hasBlocked(target, me)) refuse('你已被对方拉黑');
  // Following twice is no error, but sends no second event.
  if (relations.follows(me, target)) return;
  relations.follow(me, target);
  notifyOfFollow(world, me, target, relations.areMutual(me, target));
}

export function unfollow(world: World, me: Account, target: Account) {
  const relations = relationsIn(world);
  if (!relations.follows(me, target)) return;
  // Must be read before the change, since afterwards the two are no longer mutual and the event
  // would be missed.
  const wereMutual = relations.areMutual(me, target);
  relations.unfollow(me, target);
  notifyOfFollow(world, me, target, wereMutual);
}

/** Blocking ends a follow in both directions. */
export function block(world: World, me: Account, target: Account) {
  // If both followed each other, this first call reports the end of the mutual relation and the
  // second one doesn't repeat it.
  unfollow(world, me, target);
  unfollow(world, target, me);
  relationsIn(world).setCloseFriend(me, target, false);
  relationsIn(world).setBlocked(me, target, true);
  gatewayIn(world).tell(me, ['relationsInvalidated']);
}

/**
 * Does not bring back the follows that the block has ended.
 */
export function unblock(world: World, me: Account, target: Account) {
  relationsIn(world).setBlocked(me, target, false);
  gatewayIn(world).tell(me, ['relationsInvalidated']);
}

export function setRemark(world: World, me: Account, target: Account, remark: string) {
  relationsIn(world).setRemark(me, target, remark);
  gatewayIn(world).tell(me, ['friendInfoChanged', [chatProfile(world, me, target)]]);
}

/**
 * `mutualChanged` is true if the pair became or ceased to be mutual. Each side gets the profile of
 * the other, as that side sees it.
 */
function notifyOfFollow(world: World, fan: Account, idol: Account, mutualChanged: boolean) {
  const gateway = gatewayIn(world);
  const idolSeen = [chatProfile(world, fan, idol)];
  const fanSeen = [chatProfile(world, idol, fan)];
  // Read from the changed relation: true after a follow, false after an unfollow.
  const isNew = relationsIn(world).follows(fan, idol);
  gateway.tell(fan, ['followingChanged', idolSeen]);
  gateway.tell(idol, ['followersChanged', fanSeen, isNew]);
  if (!mutualChanged) return;
  gateway.tell(fan, ['mutualChanged', idolSeen]);
  gateway.tell(idol, ['mutualChanged', fanSeen]);
}
