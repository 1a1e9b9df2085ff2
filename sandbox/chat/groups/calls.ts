import type { Member } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { isOwnFile } from '../../files';
import type { ChatCall, ChatCalls } from '../calls';
import { statusOf } from '../people/presence';
import { applicationsFor, applicationsIn, type GroupApplication, isUnread } from './applications';
import { decide, invite, join } from './changes/joining';
import { kick, quit } from './changes/leaving';
import {
  changeAppearance,
  changeRules,
  handOver,
  muteMember,
  nameAdmin,
  setNameCard,
} from './changes/settings';
import { type ChatGroup, roles } from './group';
import { groupOf, groupsIn, refuseGroup } from './groups';
import { applicationRecord, groupFor, memberFor } from './views';

const mostIdsAtOnce = 20;

export const groupReads: ChatCalls = {
  joinedGroups: ({ world, me }) =>
    groupsIn(world)
      .of(me)
      .map((group) => groupFor(world, me, group)),

  groupsInfo: ({ world, me, texts }) =>
    texts('ids').map((id) => {
      const group = groupsIn(world).find(id);
      if (group?.has(me)) return { code: 0, message: '', info: groupFor(world, me, group) };
      return { code: 10010, message: '群聊不存在或已解散' };
    }),

  onlineCount: (call) =>
    askedGroup(call)
      .members()
      .filter((member) => isOnline(call, member)).length,

  members: (call) => {
    const group = askedGroup(call);
    const { members, next } = group.memberPage(Number(call.text('nextSeq')) || 0);
    return { members: members.map((member) => memberIn(call, group, member)), nextSeq: String(next) };
  },

  membersInfo: (call) => {
    const group = askedGroup(call);
    const ids = new Set(call.texts('ids'));
    if (ids.size > mostIdsAtOnce) refuseGroup(10005);
    return group
      .members()
      .filter(({ imUserId }) => ids.has(imUserId))
      .map((member) => memberIn(call, group, member));
  },

  searchGroups: ({ world, me, texts }) =>
    groupsIn(world)
      .of(me)
      .filter(({ name, groupId }) => matches([name, groupId], texts('keywords')))
      .map((group) => groupFor(world, me, group)),

  searchMembers: (call) => {
    const found = call.texts('groupIds').map((groupId): [string, Member[]] => {
      const group = groupsIn(call.world).find(groupId);
      if (!group?.has(call.me)) return [groupId, []];
      const members = group.members().map((member) => memberIn(call, group, member));
      return [groupId, members.filter((member) => matches(namesOf(member), call.texts('keywords')))];
    });
    return Object.fromEntries(found.filter(([, members]) => members.length));
  },

  applications: ({ world, me }) => {
    const rows = applicationsFor(world, me);
    return { list: rows.map(applicationRecord), unread: rows.filter((row) => isUnread(row, me)).length };
  },
};

export const groupChanges: ChatCalls = {
  join: ({ world, me, text }) => join(world, me, text('groupId'), text('text')),
  quit: ({ world, me, text }) => quit(world, me, text('groupId')),
  kick: ({ world, me, text, texts }) => kick(world, me, text('groupId'), texts('ids')),
  invite: ({ world, me, text, texts }) => invite(world, me, text('groupId'), texts('ids')),

  /** Texts of a group are changed through the backend, so they are ignored here. */
  setGroupInfo: ({ world, me, text, sent }) => {
    const groupId = text('groupId');
    const { name, faceUrl, owner, allMuted, addOption, approveOption } = (sent.changes ?? {}) as GroupChanges;
    groupOf(world, me, groupId);
    // After a transfer the former owner may not change anything else.
    if (owner) return handOver(world, me, groupId, owner);
    const texts = [name, faceUrl].filter((value) => value !== undefined);
    if (texts.some((text) => typeof text !== 'string')) refuseGroup(10004);
    if (faceUrl && !isOwnFile(world, faceUrl)) refuseGroup(10004);
    if (texts.length) {
      changeAppearance(world, me, groupId, { name: name?.trim(), faceUrl });
    }
    const rules = Object.entries({ allMuted, addOption, approveOption }).filter(
      ([, value]) => value !== undefined,
    );
    if (rules.length) changeRules(world, me, groupId, Object.fromEntries(rules));
  },

  setRole: ({ world, me, text, int }) =>
    nameAdmin(world, me, text('groupId'), text('id'), int('role') === roles.admin),
  mute: ({ world, me, text, int }) => muteMember(world, me, text('groupId'), text('id'), int('seconds')),
  setNameCard: ({ world, me, text }) => setNameCard(world, me, text('groupId'), text('id'), text('text')),

  accept: (call) => decide(call.world, call.me, askedApplication(call), true, call.text('text')),
  refuse: (call) => decide(call.world, call.me, askedApplication(call), false, call.text('text')),
  markApplicationsRead: ({ world, me }) => {
    for (const row of applicationsFor(world, me)) row.readBy.add(me);
  },
};

interface GroupChanges
  extends Partial<Pick<ChatGroup, 'name' | 'faceUrl' | 'allMuted' | 'addOption' | 'approveOption'>> {
  owner?: string;
}

const askedGroup = ({ world, me, text }: ChatCall): ChatGroup => groupOf(world, me, text('groupId'));

function askedApplication({ world, sent }: ChatCall): GroupApplication {
  const wanted = sent.application as Partial<ReturnType<typeof applicationRecord>> | undefined;
  const keys = ['groupId', 'fromUser', 'toUser', 'addTime', 'type'] as const;
  const isWanted = (row: GroupApplication) => {
    const record = applicationRecord(row);
    return keys.every((key) => record[key] === wanted?.[key]);
  };
  return applicationsIn(world).rows.findLast(isWanted) ?? refuseGroup(10024);
}

const memberIn = ({ world, me }: ChatCall, group: ChatGroup, member: Account) =>
  memberFor(world, me, group, member);

const isOnline = ({ world }: ChatCall, account: Account) => statusOf(world, account).status === 1;

const namesOf = ({ userId, nickname, nameCard, friendRemark }: Member) => [
  userId,
  nickname,
  nameCard,
  friendRemark,
];

const matches = (texts: string[], keywords: string[]) =>
  keywords.some((keyword) => texts.some((text) => text.toLowerCase().includes(keyword.toLowerCase())));
