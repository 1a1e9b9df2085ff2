/*
 * Brings people into groups through direct joins, invitations and decisions on applications. Each
 * attempt that passes its checks either seats the person at once or opens an application that
 * decide settles later. Ordinary groups are entered through admit, which also closes a leftover
 * application, posts the tip and notifies both old and new members. Refusals rely on refuseGroup
 * throwing, since the code after such a call assumes that its check has passed.
 */
import { type Account, accountsIn } from '../../../accounts';
import { relationsIn } from '../../../follows/relations';
import { providerOf } from '../../../providers/providers';
import type { World } from '../../../world';
import {
  applicationTypes,
  apply,
  close,
  decidersOf,
  type GroupApplication,
  handleStates,
  openApplication,
} from '../applications';
import { admission, type ChatGroup, roles } from '../group';
import { checkLength, checkRoom, groupOf, groupsIn, hasAllGroups, limits, refuseGroup } from '../groups';
import { postReport, postTip, reportTypes, tellOfGroup, tipTypes } from './news';

/** Adds people to a group and notifies everyone. Existing members are skipped. */
export function admit(world: World, group: ChatGroup, people: Account[], inviter?: Account) {
  const newcomers = people.filter((account) => !group.has(account));
  if (!newcomers.length) return;
  // Taken before the loop, this copy leaves the newcomers out. They get an event of their own
  // below, with left set to false.
  const others = group.members();
  for (const newcomer of newcomers) {
    group.add(newcomer);
    // Someone who is admitted by another route may still have an application open. Closing it here
    // keeps it from being decided afterwards.
    const application = openApplication(world, group, newcomer);
    if (application) close(world, application, handleStates.accepted);
  }
  if (inviter) postTip(world, group, tipTypes.invited, { operator: inviter, members: newcomers });
  else for (const newcomer of newcomers) postTip(world, group, tipTypes.joined, { operator: newcomer });
  tellOfGroup(world, group, others);
  tellOfGroup(world, group, newcomers, false);
}

export function join(world: World, me: Account, groupId: string, requestMsg: string) {
  const group = groupsIn(world).find(groupId);
  if (!group || group.isDissolved) return refuseGroup(10010);
  // Halls branch off before the membership check, so joining one twice does nothing instead of
  // ending in 10013.
  if (group.groupType === 'AVChatRoom') return joinHall(world, me, group);
  if (group.has(me)) refuseGroup(10013);
  checkLength(requestMsg, limits.application);
  const open = openApplication(world, group, me);
  // An open invitation outranks the group's own rule: the person gets in even if addOption is
  // closed, and the tip names the inviter.
  const isInvited = open?.type === applicationTypes.invited;
  if (!isInvited && group.addOption === admission.closed) refuseGroup(10007);
  checkRoom(world, group, me);
  if (isInvited) admit(world, group, [me], open.inviter);
  else if (group.addOption === admission.free) admit(world, group, [me]);
  else apply(world, { group, subject: me, type: applicationTypes.join, requestMsg });
}

function joinHall(world: World, me: Account, hall: ChatGroup) {
  if (!providerOf(world, me)) refuseGroup(10007);
  // Adding someone who is already seated would assign a new number and reset the role and name
  // card.
  if (!hall.has(me)) hall.add(me);
}

/**
 * In a call with barred people, cannotCome marks those people and notInvited marks the others, who
 * could have come without them.
 */
const invitationResults = { notInvited: 0, joined: 1, wasMember: 2, waits: 3, cannotCome: 4 } as const;

/** Invites all of them or nobody. */
export function invite(world: World, me: Account, groupId: string, imUserIds: string[]) {
  const group = groupOf(world, me, groupId);
  const isMember = group.roleOf(me) === roles.member;
  if (isMember && group.approveOption === admission.closed) refuseGroup(10007);
  // Repeated ids are dropped first, so they do not count toward the limit and each person gets one
  // result.
  const ids = [...new Set(imUserIds)];
  if (ids.length > limits.invitedAtOnce) refuseGroup(10005);
  const invited = ids.map((id) => accountsIn(world).withImUserId(id) ?? refuseGroup(10019));
  const barred = invited
    .filter((one) => !group.has(one))
    .filter((one, index) => isExcluded(world, group, me, one, index));
  // Approval binds plain members only. Invitations by the owner or an administrator skip it.
  const needsApproval = isMember && group.approveOption === admission.approval;
  const coming: Account[] = [];

  const results = invited.map((one) => {
    if (group.has(one)) return invitationResults.wasMember;
    if (barred.includes(one)) return invitationResults.cannotCome;
    // One barred person holds back the rest. If A could come and B has blocked the inviter, A gets
    // 0, B gets 4, nobody is added and no application is opened.
    if (barred.length) return invitationResults.notInvited;
    if (!needsApproval && joinsAtOnce(world, group, me, one)) {
      coming.push(one);
      return invitationResults.joined;
    }
    const type = needsApproval ? applicationTypes.invitation : applicationTypes.invited;
    apply(world, { group, subject: one, inviter: me, type, requestMsg: needsApproval ? one.nickname : '' });
    return invitationResults.waits;
  });
  // Seating everyone in one call yields a single tip that names them all.
  admit(world, group, coming, me);
  return results.map((result, index) => ({ userId: ids[index], result }));
}

/** Friends of the inviter join at once, and so do people who have applied themselves. */
const joinsAtOnce = (world: World, group: ChatGroup, me: Account, one: Account): boolean =>
  relationsIn(world).areMutual(me, one) || openApplication(world, group, one)?.type === applicationTypes.join;

/**
 * The index counts only people who are not yet members, so each takes one of the free seats. With
 * two seats left, indexes 0 and 1 fit and index 2 is excluded.
 */
function isExcluded(world: World, group: ChatGroup, me: Account, one: Account, index: number): boolean {
  const relations = relationsIn(world);
  return (
    relations.hasBlocked(one, me) ||
    relations.hasBlocked(me, one) ||
    group.memberCount + index >= limits.members ||
    hasAllGroups(world, one)
  );
}

export function decide(world: World, me: Account, row: GroupApplication, accepted: boolean, text: string) {
  const { group, subject, inviter, type } = row;
  if (!decidersOf(row).includes(me)) refuseGroup(group.has(me) ? 10007 : 10010);
  if (row.handleStatus !== handleStates.open) refuseGroup(10024);
  row.handledMsg = checkLength(text, limits.application);
  if (accepted) checkRoom(world, group, subject);
  close(world, row, accepted ? handleStates.accepted : handleStates.refused);
  if (!accepted) notifyOfRefusal(world, me, row);
  else if (type === applicationTypes.invitation && !relationsIn(world).areMutual(inviter!, subject)) {
    // A leader's approval does not speak for the invited person. Unless that person and the
    // inviter are friends, a second application asks the subject, who is admitted only after
    // accepting it.
    apply(world, { group, subject, inviter, type: applicationTypes.invited, requestMsg: '' });
  } else admit(world, group, [subject], inviter);
  tellOfGroup(world, group, [...decidersOf(row), inviter ?? subject]);
}

function notifyOfRefusal(
  world: World,
  operator: Account,
  { group, subject, inviter, handledMsg }: GroupApplication,
) {
  const type = inviter ? reportTypes.invitationRefused : reportTypes.refused;
  postReport(world, group, inviter ?? subject, { type, operator, message: handledMsg });
}
