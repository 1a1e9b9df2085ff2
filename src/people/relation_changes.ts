import { conversationIdOf } from '@/chat_service/conversations/conversation';
import {
  deleteConversation,
  setConversationMuted,
} from '@/chat_service/conversations/conversation_operations';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { callApi } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { runKeyedOperation } from '@/core/values/keyed_operations';
import { forbidInYouthMode } from '@/youth_mode/youth_mode_gate';
import { socialRelations } from './social_relations';
import { sendFollowRequest, sendUnfollowRequest } from './user_api';
import type { FollowStatus, UserProfile } from './user_profile';

/*
 * What the signed-in user changes between himself and somebody else. Each change runs once at a time for a
 * person, and every page that shows him follows. While one runs, `isOperationRunning` knows its key, such as
 * "follow:" and the person's `id`.
 */

type Person = Pick<UserProfile, 'id' | 'imUserId'>;

/** Who signs in while a change is under way has nothing to do with it. */
const scope = new SessionScope(() => {});

export const setFollowing = ({ id, imUserId }: Person, follow: boolean): Promise<FollowStatus> =>
  runKeyedOperation(`follow:${id}`, async () => {
    if (follow) forbidInYouthMode('关注');
    const status = await scope.within(follow ? sendFollowRequest(id) : sendUnfollowRequest(id));
    socialRelations.change(imUserId, status);
    return status;
  });

/** Whoever is blocked leaves the list of chats too. */
export const setBlocked = ({ id, imUserId }: Person, blocked: boolean): Promise<void> =>
  runKeyedOperation(`block:${id}`, async () => {
    const [what, description] = blocked ? ['block', '加入黑名单'] : ['unblock', '移出黑名单'];
    await change('POST', what, description, { targetUserId: id });
    socialRelations.change(imUserId, { blocked });
    if (blocked) await removeChatWith(imUserId).catch(() => undefined);
    await socialRelations.loadRelationships().catch(() => undefined);
  });

export const setCloseFriend = ({ id, imUserId }: Person, care: boolean): Promise<void> =>
  runKeyedOperation(`care:${id}`, async () => {
    await change('POST', 'care', care ? '设为密友' : '取消密友', { targetUserId: id, care });
    socialRelations.change(imUserId, { care });
  });

/** An empty remark takes it away. */
export const setFollowRemark = ({ id, imUserId }: Person, remark: string): Promise<void> =>
  runKeyedOperation(`remark:${id}`, async () => {
    await change('PUT', 'remark', '修改关注备注', { targetUserId: id, remark });
    socialRelations.change(imUserId, { remark: remark.trim() || undefined });
  });

const change = (method: 'POST' | 'PUT', what: string, description: string, body: object) =>
  scope.within(callApi(method, `/app/follow/${what}`, description, { body }));

/** A chat that was muted would still be so when it comes back. */
async function removeChatWith(imUserId: string) {
  const id = conversationIdOf({ type: 'c2c', targetId: imUserId });
  const conversation = await conversationStore.findConversation(id);
  if (conversation?.doNotDisturb) await setConversationMuted(conversation, false).catch(() => undefined);
  await deleteConversation({ id });
}
