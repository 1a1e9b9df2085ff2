/*
 * Builds and sends the news about groups. Tips, reports and custom messages all pass through
 * postNews, which posts them under the platform's admin sender and outside the unread count.
 * Separately, tellOfGroup sends bare events through the gateway so that clients learn of a change.
 * Callers usually need both, and their order matters when someone leaves.
 */
import type { ChatElem, GroupReportElem, GroupTipMember } from '../../../../src/platform/chat_sdk/records';
import type { Account } from '../../../accounts';
import type { World } from '../../../world';
import { gatewayIn } from '../../gateway';
import { customContent, platformSenders, post } from '../../posts';
import type { ChatGroup } from '../group';

/**
 * These numbers go out as the type of a tip element, so clients see them directly.
 */
export const tipTypes = {
  joined: 1,
  invited: 2,
  left: 3,
  removed: 4,
  adminNamed: 5,
  adminEnded: 6,
  changed: 7,
};
export const reportTypes = { refused: 3, removed: 4, invitationRefused: 14, muted: 17 };
/** The kinds of changes in a tip of type `changed`. */
export const pictureChange = { type: 4 };

/** Posts a system message in the group. It does not count as unread. */
export const postTip = (world: World, group: ChatGroup, type: number, tip: Tip) =>
  postNews(world, group, tipContent(group, type, tip));

/**
 * Without a list of members, the tip is about the operator: someone who joins alone is both
 * operator and sole member. Name cards are read at this moment, so a person who has already been
 * removed would appear with an empty one.
 */
export function tipContent(
  group: ChatGroup,
  type: number,
  { operator, members = [operator], changes = [] }: Tip,
): ChatElem {
  const named = (account: Account): GroupTipMember => ({
    userId: account.imUserId,
    nickname: account.nickname,
    nameCard: group.nameCardOf(account),
    friendRemark: '',
  });
  return { elemType: 9, elem: { type, operator: named(operator), members: members.map(named), changes } };
}

interface Tip {
  operator: Account;
  members?: Account[];
  changes?: { type: number }[];
}

/** Posts a system message that only one person sees. */
export function postReport(
  world: World,
  group: ChatGroup,
  receiver: Account,
  report: { type: number; operator: Account } & Partial<Pick<GroupReportElem, 'message' | 'shutUpTime'>>,
) {
  // The defaults fill in what a report does not use: a removal carries an empty message and 0
  // seconds, and only a mute sets shutUpTime.
  const { type, operator, message = '', shutUpTime = 0 } = report;
  const elem = {
    type,
    operatorId: operator.imUserId,
    operatorName: operator.nickname,
    message,
    shutUpTime,
  };
  postNews(world, group, { elemType: 11, elem }, receiver);
}

export const postNotice = (world: World, group: ChatGroup, text: string) =>
  postNews(world, group, customContent({ type: 'px_group_notice', ver: 1, data: { text, event: 'notice' } }));

export const postCreation = (world: World, group: ChatGroup) =>
  postNews(world, group, customContent({ type: 'group_create', ver: 1 }));

export const postDismissal = (world: World, group: ChatGroup) =>
  postNews(world, group, customContent({ type: 'GROUP_DISMISSED', ver: 1, text: '群聊已解散' }));

function postNews(world: World, { groupId }: ChatGroup, content: ChatElem, onlyFor?: Account) {
  post(world, { from: platformSenders.admin, groupId, content, onlyFor, excludedFromUnread: true });
}

/** Notifies people that a group has changed, or that they have joined (`left` false) or left it (`left` true). */
export function tellOfGroup(world: World, { groupId }: ChatGroup, people: Iterable<Account>, left?: boolean) {
  const gateway = gatewayIn(world);
  // The set spares people a second event when a caller lists them twice, as decide does when the
  // inviter is also one of the deciders.
  for (const account of new Set(people)) {
    // A plain change has no third entry at all, so receivers can tell it apart from joining
    // (false).
    gateway.tell(account, left === undefined ? ['groupChanged', groupId] : ['groupChanged', groupId, left]);
  }
}
