import type { ChatClient } from './client';
import type { Application, Group, Member } from './records';

type GroupChanges = Partial<
  Pick<
    Group,
    | 'name'
    | 'introduction'
    | 'notification'
    | 'faceUrl'
    | 'owner'
    | 'allMuted'
    | 'addOption'
    | 'approveOption'
  >
>;

/** The fields that identify an application. */
const keyOf = ({ groupId, fromUser, toUser, type, addTime }: Application) => ({
  groupId,
  fromUser,
  toUser,
  type,
  addTime,
});

export const groupCalls = (client: ChatClient) => ({
  joinedGroups: () => client.ask<Group[]>('joinedGroups'),
  groupsInfo: (ids: string[]) =>
    client.ask<{ code: number; message: string; info?: Group }[]>('groupsInfo', { ids }),
  onlineCount: (groupId: string) => client.ask<number>('onlineCount', { groupId }),

  /** `nextSeq` is "0" for the first page and after the last one. */
  members: (groupId: string, nextSeq: string) =>
    client.ask<{ members: Member[]; nextSeq: string }>('members', { groupId, nextSeq }),
  /** At most 20 people. */
  membersInfo: (groupId: string, ids: string[]) => client.ask<Member[]>('membersInfo', { groupId, ids }),
  searchGroups: (source: 'local' | 'cloud', keywords: string[]) =>
    client.ask<Group[]>('searchGroups', { source, keywords }),
  /** Returns the members found, by group. */
  searchMembers: (source: 'local' | 'cloud', keywords: string[], groupIds: string[]) =>
    client.ask<Record<string, Member[]>>('searchMembers', { source, keywords, groupIds }),

  join: (groupId: string, text: string) => client.ask('join', { groupId, text }),
  quit: (groupId: string) => client.ask('quit', { groupId }),
  /** Setting `owner` transfers the group. */
  setGroupInfo: (groupId: string, groupType: string, changes: GroupChanges) =>
    client.ask('setGroupInfo', { groupId, groupType, changes }),
  kick: (groupId: string, ids: string[]) => client.ask('kick', { groupId, ids }),
  setRole: (groupId: string, id: string, role: number) => client.ask('setRole', { groupId, id, role }),
  /** 0 seconds removes a mute, 4294967295 is permanent. */
  mute: (groupId: string, id: string, seconds: number) => client.ask('mute', { groupId, id, seconds }),
  setNameCard: (groupId: string, id: string, text: string) =>
    client.ask('setNameCard', { groupId, id, text }),
  /** Results: 1 joined, 2 was already a member, 3 awaits approval, 4 cannot be invited. */
  invite: (groupId: string, ids: string[]) =>
    client.ask<{ userId: string; result: number }[]>('invite', { groupId, ids }),

  applications: () => client.ask<{ list: Application[]; unread: number }>('applications'),
  accept: (application: Application, text: string) =>
    client.ask('accept', { application: keyOf(application), text }),
  refuse: (application: Application, text: string) =>
    client.ask('refuse', { application: keyOf(application), text }),
  markApplicationsRead: () => client.ask('markApplicationsRead'),
});
