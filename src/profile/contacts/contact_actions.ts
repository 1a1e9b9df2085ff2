import { openUserCardByUsername } from '@/people/person_pages';
import { setBlocked, setCloseFriend, setFollowing, setFollowRemark } from '@/people/relation_changes';
import { socialRelations } from '@/people/social_relations';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import { MAX_SEARCH_LENGTH } from '@/ui_kit/inputs/search_field';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { type OptionSheetItem, showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { askShortText } from '@/ui_kit/prompts/text_prompt_sheet';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';
import BlockIcon from '~icons/ic/round-block';
import EditIcon from '~icons/ic/round-edit';
import CloseFriendIcon from '~icons/ic/round-favorite';
import UnfriendIcon from '~icons/ic/round-heart-broken';
import UnfollowIcon from '~icons/ic/round-person-remove';
import UnblockIcon from '~icons/ic/round-remove-circle-outline';

type Action = () => unknown;

const MAX_REMARK_LENGTH = 100;

/** Asks for a user ID and opens that user's page. */
export async function findUserById(scope: ScreenScope) {
  if (youthModeGate('搜索')) return;
  const username = await askShortText({
    title: '查找用户',
    hint: '输入用户 ID',
    maxLength: MAX_SEARCH_LENGTH,
  });
  if (!username) return;
  await scope.act('findUser', () => openUserCardByUsername(username));
}

/** Shows the actions for a mutual follower. */
export function showContactActions(scope: ScreenScope, user: UserProfile) {
  const isClose = socialRelations.closeFriends.some(({ imUserId }) => imUserId === user.imUserId);
  const change = createChange(scope, user);
  return chooseAction(user, [
    { title: '修改备注', icon: EditIcon, value: () => changeRemark(scope, user) },
    {
      title: isClose ? '取消密友' : '设为密友',
      icon: isClose ? UnfriendIcon : CloseFriendIcon,
      value: () => change(() => setCloseFriend(user, !isClose)),
    },
    {
      title: '加入黑名单',
      icon: BlockIcon,
      destructive: true,
      value: () => change(() => setBlocked(user, true)),
    },
    { title: '取消关注', icon: UnfollowIcon, destructive: true, value: () => unfollow(scope, user) },
  ]);
}

export const showBlockedUserActions = (scope: ScreenScope, user: UserProfile) =>
  chooseAction(user, [
    {
      title: '移出黑名单',
      icon: UnblockIcon,
      value: () => createChange(scope, user)(() => setBlocked(user, false)),
    },
  ]);

async function chooseAction(user: UserProfile, options: OptionSheetItem<Action>[]) {
  const run = await showOptionSheet({ title: userDisplayName(user), options });
  await run?.();
}

const createChange =
  (scope: ScreenScope, { id }: UserProfile) =>
  (change: () => Promise<unknown>) =>
    scope.change(`contact:${id}`, change, '操作成功');

async function changeRemark(scope: ScreenScope, user: UserProfile) {
  const remark = await askShortText({
    title: '关注备注',
    initialText: user.remark,
    hint: '仅自己可见',
    maxLength: MAX_REMARK_LENGTH,
  });
  if (remark !== undefined) await createChange(scope, user)(() => setFollowRemark(user, remark));
}

async function unfollow(scope: ScreenScope, user: UserProfile) {
  const isSure = await showConfirmDialog({
    title: '取消关注',
    message: '取消后将不再是互相关注，可随时重新关注。',
    confirmLabel: '取消关注',
    cancelLabel: '取消',
    danger: true,
  });
  if (isSure) await createChange(scope, user)(() => setFollowing(user, false));
}
