import type { Account } from '../accounts';
import { accountsIn } from '../accounts';
import { accountWith } from '../control';
import { type Call, pageOf, type Routes, refuse } from '../routes';
import { accountWithAnyId, relationRow, standing } from '../user/public_user';
import type { World } from '../world';
import { block, follow, setRemark, unblock, unfollow } from './changes';
import { type FollowListKind, relationsIn } from './relations';

export const followRoutes: Routes = {
  'GET /app/follow/status': (call) => statusWith(call, targetOf(call)),
  'POST /app/follow': changing(follow),
  'POST /app/follow/cancel': changing(unfollow),
  'POST /app/follow/block': changing(block),
  'POST /app/follow/unblock': changing(unblock),

  'POST /app/follow/care': (call) => {
    const target = targetOf(call);
    relationsIn(call.world).setCloseFriend(call.me, target, call.flag('care'));
    return statusWith(call, target);
  },

  'PUT /app/follow/remark': (call) => {
    const target = targetOf(call);
    setRemark(call.world, call.me, target, call.text('remark'));
    return statusWith(call, target);
  },

  'GET /app/follow/following': (call) => followPage(call, 'following'),
  'GET /app/follow/followers': (call) => followPage(call, 'followers'),
  'GET /app/follow/mutual': (call) => followPage(call, 'mutual'),
  'GET /app/follow/blacklist': (call) =>
    pageOf(rowsFor(call, relationsIn(call.world).blockedBy(call.me)), call),
  'GET /app/follow/care/users': (call) => rowsFor(call, relationsIn(call.world).closeFriendsOf(call.me)),

  'POST /app/follow/overlay': (call) => {
    const ids = Array.isArray(call.sent.imUserIds) ? call.sent.imUserIds : [];
    const known = ids.map((id) => accountsIn(call.world).withImUserId(String(id)));
    return rowsFor(
      call,
      known.filter((account) => account !== undefined),
    );
  },
};

export const followControls = {
  follow(world: World, { phone, target }: { phone: string; target: string }) {
    follow(world, accountWith(world, phone), accountWith(world, target));
  },

  unfollow(world: World, { phone, target }: { phone: string; target: string }) {
    unfollow(world, accountWith(world, phone), accountWith(world, target));
  },

  block(world: World, { phone, target }: { phone: string; target: string }) {
    block(world, accountWith(world, phone), accountWith(world, target));
  },
};

function changing(change: (world: World, me: Account, target: Account) => void) {
  return (call: Call) => {
    const target = targetOf(call);
    change(call.world, call.me, target);
    return statusWith(call, target);
  };
}

function targetOf({ world, me, text }: Call): Account {
  const target = accountWithAnyId(world, text('targetUserId'));
  return target.id === me.id ? refuse('不能对自己执行该操作') : target;
}

const statusWith = ({ world, me }: Call, target: Account) => ({
  targetUserId: target.id,
  ...standing(world, me, target),
});

const rowsFor = ({ world, me }: Call, accounts: Account[]) =>
  accounts.map((account) => relationRow(world, me, account));

const followPage = (call: Call, kind: FollowListKind) =>
  pageOf(
    rowsFor(
      call,
      relationsIn(call.world)
        .list(call.me, kind)
        .map(({ account }) => account),
    ),
    call,
  );
