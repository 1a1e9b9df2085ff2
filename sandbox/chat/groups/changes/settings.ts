/*
 * Changes a group's profile, rules, roles, mutes and name cards. Each function first finds the
 * group and checks the caller's standing, then validates the input, and only then writes to the
 * group and notifies its members. Most of them return early when nothing would change, which keeps
 * a repeated request from being announced twice.
 */
import type { Account } from '../../../accounts';
import type { World } from '../../../world';
import { type Admission, admission, type ChatGroup, roles } from '../group';
import { checkLength, checkName, groupLedBy, groupOf, limits, memberWith, refuseGroup } from '../groups';
import { canManage } from './leaving';
import { pictureChange, postNotice, postReport, postTip, reportTypes, tellOfGroup, tipTypes } from './news';

/** Changes the profile of a group. Unchanged values are ignored. */
type Appearance = Partial<Pick<ChatGroup, 'name' | 'faceUrl' | 'introduction'>>;

export function changeAppearance(world: World, me: Account, groupId: string, wanted: Appearance) {
  const group = groupLedBy(world, me, groupId);
  // A falsy result, such as an empty string, is refused here, whereas setNameCard stores whatever
  // checkName returns.
  if (wanted.name !== undefined && !checkName(wanted.name, limits.name)) refuseGroup(10004);
  checkLength(wanted.introduction ?? '', limits.introduction);
  const changed = (['name', 'faceUrl', 'introduction'] as const).filter(
    (field) => wanted[field] !== undefined && wanted[field] !== group[field],
  );
  if (!changed.length) return;
  Object.assign(group, Object.fromEntries(changed.map((field) => [field, wanted[field]])));
  // Only a new picture is listed in the tip. A new name or introduction yields a tip with an empty
  // list.
  const changes = changed.includes('faceUrl') ? [pictureChange] : [];
  postTip(world, group, tipTypes.changed, { operator: me, changes });
  tellOfGroup(world, group, group.members());
}

export function publishNotice(world: World, me: Account, groupId: string, notice: string) {
  const group = groupLedBy(world, me, groupId);
  checkLength(notice, limits.notice);
  if (notice === group.notice) return;
  Object.assign(group, { notice, noticeEditor: me, noticeTime: world.now() });
  // Clearing the notice leaves nothing to announce as a message, so it gets a plain tip instead.
  if (notice) postNotice(world, group, '群公告已发布');
  else postTip(world, group, tipTypes.changed, { operator: me });
  tellOfGroup(world, group, group.members());
}

type Rules = Partial<Pick<ChatGroup, 'addOption' | 'approveOption' | 'allMuted'>>;

export function changeRules(world: World, me: Account, groupId: string, rules: Rules) {
  const group = groupLedBy(world, me, groupId);
  // The values are checked at run time because the types alone do not keep out a number such as 5.
  // Undefined passes, as each rule is optional.
  const isAdmission = (value: Admission | undefined) =>
    value === undefined || Object.values(admission).includes(value);
  if (!isAdmission(rules.addOption) || !isAdmission(rules.approveOption)) refuseGroup(10004);
  if (!['undefined', 'boolean'].includes(typeof rules.allMuted)) refuseGroup(10004);
  Object.assign(group, rules);
  tellOfGroup(world, group, group.members());
}

export function handOver(world: World, me: Account, groupId: string, imUserId: string) {
  const group = groupLedBy(world, me, groupId, roles.owner);
  const heir = memberWith(group, imUserId);
  if (heir === me) return;
  // The former owner becomes a plain member, not an administrator. Both roles change together so
  // that the group ends up with exactly one owner, and setRole also lifts any mute of the heir.
  group.setRole(me, roles.member);
  group.setRole(heir, roles.owner);
  postTip(world, group, tipTypes.changed, { operator: me });
  tellOfGroup(world, group, group.members());
}

export function nameAdmin(world: World, me: Account, groupId: string, imUserId: string, isAdmin: boolean) {
  const group = groupLedBy(world, me, groupId, roles.owner);
  const member = memberWith(group, imUserId);
  // Without this check the owner would lose the owner role to the new one, and nobody would own
  // the group.
  if (member === me) refuseGroup(10007);
  const role = isAdmin ? roles.admin : roles.member;
  if (group.roleOf(member) === role) return;
  group.setRole(member, role);
  postTip(world, group, isAdmin ? tipTypes.adminNamed : tipTypes.adminEnded, {
    operator: me,
    members: [member],
  });
  tellOfGroup(world, group, group.members());
}

/** 0 seconds remove a mute. */
export function muteMember(world: World, me: Account, groupId: string, imUserId: string, seconds: number) {
  const group = groupLedBy(world, me, groupId);
  const member = memberWith(group, imUserId);
  if (!canManage(group, me, member)) refuseGroup(10007);
  if (seconds < 0) refuseGroup(10004);
  // muteEndOf gives 0 for an expired mute too, so lifting a mute that has run out is not reported.
  if (!seconds && !group.muteEndOf(member)) return;
  // The group stores the second at which the mute ends, while the report below carries the
  // duration.
  group.mute(member, seconds);
  postReport(world, group, member, { type: reportTypes.muted, operator: me, shutUpTime: seconds });
  tellOfGroup(world, group, group.members());
}

export function setNameCard(world: World, me: Account, groupId: string, imUserId: string, nameCard: string) {
  const group = groupOf(world, me, groupId);
  // People can set only their own name card. Even the owner is refused for someone else's.
  if (imUserId !== me.imUserId) refuseGroup(10007);
  group.setNameCard(me, checkName(nameCard.trim(), limits.nameCard));
  tellOfGroup(world, group, group.members());
}
