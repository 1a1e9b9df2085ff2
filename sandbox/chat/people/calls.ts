import type { Profile } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../../accounts';
import { type FollowListKind, relationsIn } from '../../follows/relations';
import type { ChatCall, ChatCalls } from '../calls';
import { profileWatchesIn, showPresence, statusOf, statusWatchesIn } from './presence';
import { chatProfile } from './profiles';

const followPageSize = 50;

export const peopleReads: ChatCalls = {
  /** The cursor is the number of the last follow on the page, so that changes of the list skip nobody. */
  followList: ({ world, me, text }) => {
    const cursor = Number(text('cursor')) || Number.POSITIVE_INFINITY;
    const rest = relationsIn(world)
      .list(me, text('list') as FollowListKind)
      .filter(({ no }) => no < cursor);
    const page = rest.slice(0, followPageSize);
    return {
      profiles: page.map(({ account }): Profile => chatProfile(world, me, account)),
      nextCursor: rest.length > page.length ? String(page.at(-1)!.no) : '',
    };
  },

  blacklist: ({ world, me }) =>
    relationsIn(world)
      .blockedBy(me)
      .map((account) => chatProfile(world, me, account)),

  statuses: (call) => askedPeople(call).map((account) => statusOf(call.world, account)),
};

export const peopleChanges: ChatCalls = {
  showOwnStatus: ({ world, me, flag }) => showPresence(world, me, flag('isShown')),
  subscribeStatus: (call) => {
    for (const account of askedPeople(call)) statusWatchesIn(call.world).add(call.me, account);
  },
  unsubscribeStatus: (call) => {
    for (const account of askedPeople(call)) statusWatchesIn(call.world).remove(call.me, account);
  },
  subscribeProfiles: (call) => {
    for (const account of askedPeople(call)) profileWatchesIn(call.world).add(call.me, account);
  },
  unsubscribeProfiles: (call) => {
    for (const account of askedPeople(call)) profileWatchesIn(call.world).remove(call.me, account);
  },
};

const askedPeople = ({ world, texts }: ChatCall): Account[] =>
  texts('ids')
    .map((id) => accountsIn(world).withImUserId(id))
    .filter((account) => account !== undefined);
