import { makeAutoObservable, observable } from 'mobx';
import { checkGroupResult } from '@/chat_service/chat_errors';
import { type GroupProfile, toGroupProfile } from '@/chat_service/groups/group_reads';
import { pickDisplayName } from '@/chat_service/messages/display_name';
import { callApi, isRefused } from '@/core/network';
import { currentChatUserId } from '@/core/session/session';
import { SessionScope } from '@/core/session/session_scope';
import { RecordChanges } from '@/core/values/record_changes';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { Application } from '@/platform/chat_sdk/records';

/** Somebody asks to come into a group, or was invited and has to be let in. */
export interface GroupApplication {
  groupId: string;
  groupName: string;
  applicantId: string;
  name: string;
  avatar?: string;
  /** What he says for himself. */
  message: string;
  time: Date;
  isHandled: boolean;
  /** As the chat service wants it back with the decision. */
  told: Application;
}

/** Something about a group has changed: its texts, its members, or whether the user is in it. */
export const groupChanges = new RecordChanges<GroupProfile>();

const PERMISSION_LIFETIME_MS = 60_000;

/** The groups of the signed-in user, and who waits for being let in. */
class JoinedGroups {
  groups: readonly GroupProfile[] = [];
  /** Newest first, decided ones too; none until they have come. */
  applications: readonly GroupApplication[] | undefined;
  /** What `checkGroupPermission` found last. */
  mayCreateGroups = false;
  /** Whether the user has left by himself, by group. */
  private readonly leftIds = observable.map<string, boolean>();
  private readonly scope = new SessionScope(() => {
    this.groups = [];
    this.applications = undefined;
    this.mayCreateGroups = false;
    this.leftIds.clear();
  });

  constructor() {
    makeAutoObservable<JoinedGroups, 'scope'>(this, { scope: false }, { autoBind: true, deep: false });
  }

  get openApplications(): number | undefined {
    return this.applications?.filter(({ isHandled }) => !isHandled).length;
  }

  async loadJoinedGroups(): Promise<void> {
    let leftBefore: string[] = [];
    await this.scope.reload(
      'groups',
      async () => {
        leftBefore = [...this.leftIds.keys()];
        return checkGroupResult(await chatSdk.joinedGroups(), '加载群聊');
      },
      (groups) => {
        this.groups = groups.map(toGroupProfile);
        // Nobody tells of a return that happened during a break.
        const ids = new Set(groups.map(({ groupId }) => groupId));
        for (const id of leftBefore) if (ids.has(id)) this.markJoinedGroup(id);
      },
    );
  }

  async loadGroupApplications(): Promise<void> {
    await this.scope.reload(
      'applications',
      async () => checkGroupResult(await chatSdk.applications(), '加载入群申请'),
      ({ list }) => {
        this.applications = list
          .filter(({ fromUser }) => fromUser !== currentChatUserId())
          .map(toGroupApplication)
          .sort((one, other) => other.time.getTime() - one.time.getTime());
      },
    );
  }

  /** It was decided just now. */
  closeApplication(application: GroupApplication) {
    this.applications = this.applications?.map((known) =>
      known === application ? { ...known, isHandled: true } : known,
    );
  }

  /** Whether the user may create groups. Fails when there is no answer; then it is asked for again by itself. */
  checkGroupPermission(force = false): Promise<boolean> {
    return this.scope.recent('permission', force ? 0 : PERMISSION_LIFETIME_MS, this.askPermission);
  }

  private async askPermission() {
    this.mayCreateGroups = await this.scope.within(fetchGroupPermission());
    return this.mayCreateGroups;
  }

  /** Whether the user was in a group and no longer is, or the group has ended. */
  isGroupRemoved(groupId: string): boolean {
    return this.leftIds.has(groupId);
  }

  hasQuit(groupId: string): boolean {
    return this.leftIds.get(groupId) === true;
  }

  /** The news may come before the answer to who has left by himself. */
  markLeftGroup(groupId: string, hasQuit = false) {
    const isNews = !this.leftIds.has(groupId);
    if (isNews || hasQuit) this.leftIds.set(groupId, hasQuit);
    if (isNews) groupChanges.tellGone(groupId);
  }

  markJoinedGroup(groupId: string) {
    this.leftIds.delete(groupId);
  }
}

export const joinedGroups = new JoinedGroups();

const fetchGroupPermission = () =>
  callApi('GET', '/app/group/canCreate', '检查建群权限').then(
    () => true,
    (error) => {
      // A refusal of groups has a code of its own. 500 is what the backend says when something is wrong there.
      if (isRefused(error) && error.code !== 500) return false;
      throw error;
    },
  );

const toGroupApplication = (told: Application): GroupApplication => ({
  groupId: told.groupId,
  groupName: pickDisplayName([told.groupName], '群聊', [told.groupId]),
  applicantId: told.fromUser,
  name: pickDisplayName([told.fromNickname], '用户', [told.fromUser]),
  avatar: told.fromFaceUrl || undefined,
  message: told.requestMsg,
  time: new Date(told.addTime * 1000),
  isHandled: told.handleStatus !== 0,
  told,
});
