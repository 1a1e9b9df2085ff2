import type { Application, Group, Member } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { relationsIn } from '../../follows/relations';
import { gamesIn } from '../../games/games';
import { timeText, type World } from '../../world';
import { inboxesIn } from '../inboxes';
import { applicationTypes, type GroupApplication } from './applications';
import { type ChatGroup, summaryOf } from './group';

/** A group as the chat service returns it to a member. */
export function groupFor(world: World, me: Account, group: ChatGroup): Group {
  const conversation = inboxesIn(world).of(me).get(`group_${group.groupId}`);
  return {
    groupId: group.groupId,
    groupType: group.groupType,
    name: group.name,
    introduction: summaryOf(group.introduction),
    notification: summaryOf(group.notice),
    faceUrl: group.faceUrl,
    owner: group.owner?.imUserId ?? '',
    role: group.roleOf(me),
    memberCount: group.memberCount,
    allMuted: group.allMuted,
    addOption: group.addOption,
    approveOption: group.approveOption,
    unread: conversation?.unread.size ?? 0,
    messageFlag: conversation?.receiveOption ?? 0,
    lastMessageTime: conversation?.last?.serverTime ?? 0,
  };
}

export const memberFor = (world: World, me: Account, group: ChatGroup, member: Account): Member => ({
  userId: member.imUserId,
  nickname: member.nickname,
  nameCard: group.nameCardOf(member),
  friendRemark: relationsIn(world).remarkFor(me, member),
  faceUrl: member.avatar,
  role: group.roleOf(member),
  muteUntil: group.muteEndOf(member),
});

export function applicationRecord(row: GroupApplication): Application {
  const from = row.inviter ?? row.subject;
  return {
    groupId: row.group.groupId,
    groupName: row.group.name,
    fromUser: from.imUserId,
    fromNickname: from.nickname,
    fromFaceUrl: from.avatar,
    toUser: row.type === applicationTypes.join ? '' : row.subject.imUserId,
    requestMsg: row.requestMsg,
    handledMsg: row.handledMsg,
    addTime: row.addTime,
    type: row.type,
    handleStatus: row.handleStatus,
  };
}

/** The public part of a group from the backend. */
export const groupCard = (group: ChatGroup) => ({
  groupNo: group.groupNo,
  imGroupId: group.groupId,
  groupType: group.groupType,
  groupName: group.name,
  introduction: group.introduction,
  faceUrl: group.faceUrl,
});

/** The additional part for members. */
export const groupDetail = (world: World, group: ChatGroup) => ({
  ...groupCard(group),
  notification: group.notice,
  notificationUpdateUserId: group.noticeEditor?.id ?? '',
  notificationUpdateTime: group.noticeTime ? timeText(group.noticeTime) : '',
  inviteUrl: group.isOpenToStrangers ? `${world.origin}/?type=group&groupNo=${group.groupNo}` : '',
});

export function listedGroup(world: World, group: ChatGroup) {
  const game = gamesIn(world).find(({ id }) => id === group.gameId);
  return {
    ...groupCard(group),
    memberCount: group.memberCount,
    gameId: group.gameId,
    gameName: game?.gameName ?? '',
    gameIconUrl: game?.iconUrl ?? '',
  };
}
