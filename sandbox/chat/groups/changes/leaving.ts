/*
 * Takes people out of groups, one by one or by dissolving the whole group. Messages are posted
 * while the people concerned still have their seats, because afterwards they would not receive
 * them and their name cards would be gone. Then the seats are removed and the events go out, with
 * left set to true for those who are gone.
 */
import type { Account } from '../../../accounts';
import type { World } from '../../../world';
import { applicationsIn } from '../applications';
import { type ChatGroup, roles } from '../group';
import { groupLedBy, groupOf, memberWith, refuseGroup } from '../groups';
import { postDismissal, postReport, postTip, reportTypes, tellOfGroup, tipTypes } from './news';

export function quit(world: World, me: Account, groupId: string) {
  const group = groupOf(world, me, groupId);
  // Leaving a hall posts no tip and sends no events.
  if (group.groupType === 'AVChatRoom') return group.remove(me);
  if (group.groupType === 'Work') refuseGroup(10016);
  if (group.roleOf(me) === roles.owner) refuseGroup(10009);
  postTip(world, group, tipTypes.left, { operator: me });
  expel(world, group, [me]);
}

export function kick(world: World, me: Account, groupId: string, imUserIds: string[]) {
  const group = groupLedBy(world, me, groupId);
  const removed = imUserIds.map((id) => memberWith(group, id));
  // The whole list is checked before anything is posted, so one member of equal or higher role
  // stops the removal of all.
  if (!removed.every((member) => canManage(group, me, member))) refuseGroup(10007);
  if (!removed.length) return;
  postTip(world, group, tipTypes.removed, { operator: me, members: removed });
  for (const member of removed) {
    postReport(world, group, member, { type: reportTypes.removed, operator: me });
  }
  expel(world, group, removed);
}

/** Members can manage those with a lower role. */
export const canManage = (group: ChatGroup, me: Account, member: Account): boolean =>
  group.roleOf(me) > group.roleOf(member);

export function expel(world: World, group: ChatGroup, people: Account[]) {
  for (const account of people) group.remove(account);
  tellOfGroup(world, group, people, true);
  tellOfGroup(world, group, group.members());
}

/** Dissolves a group for its members and applicants. */
export function dissolve(world: World, group: ChatGroup) {
  postDismissal(world, group);
  const applications = applicationsIn(world);
  // Collected before the rows are dropped, as these people must still be notified below.
  const waiting = applications.rows.filter((row) => row.group === group);
  applications.rows = applications.rows.filter((row) => row.group !== group);
  const members = group.members();
  for (const member of members) group.remove(member);
  group.isDissolved = true;
  tellOfGroup(world, group, members, true);
  tellOfGroup(
    world,
    group,
    waiting.map(({ subject }) => subject).filter((subject) => !members.includes(subject)),
  );
}
