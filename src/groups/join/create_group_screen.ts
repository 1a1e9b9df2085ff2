import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { conversationIdOf } from '@/chat_service/conversations/conversation';
import { type GameCategory, gameCatalogue } from '@/games/game_catalogue';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import type { UploadResult } from '@/ui_kit/files/upload';
import { openDraft } from '@/ui_kit/inputs/form_draft';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { GroupPicture } from '../group_picture';
import { createGroup } from '../group_service/group_admission';
import { requirePictureId } from '../group_service/group_changes';
import { chooseGroupGame } from './choose_group_game';
import { FriendChoice, type WithFriends } from './friend_choice';

/** Stands for the id of the group that is being created. */
const NEW_GROUP = 'new';
const MAX_NAMES = 3;
const MAX_DEFAULT_NAME_LENGTH = 30;

interface NewGroup extends WithFriends {
  name: string;
  picture: UploadResult | null;
  isPublic: boolean;
  game: GameCategory | null;
}

/** The form for a new group. */
export class CreateGroupScreen {
  readonly upload: GroupPicture;
  readonly choice: FriendChoice;
  private readonly draft = openDraft<NewGroup>('new_group', {
    name: '',
    picture: null,
    isPublic: false,
    game: null,
    friendIds: [],
  });

  constructor(readonly scope: ScreenScope) {
    this.upload = new GroupPicture(scope);
    const limit = { most: 99, warning: '建群时最多选择 99 人' };
    this.choice = new FriendChoice(scope, limit, this.draft);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.choice.load();
  }

  get values(): Readonly<NewGroup> {
    return this.draft.values;
  }

  get isCreating() {
    return this.draft.isSending;
  }

  get submitLabel(): string {
    const { length } = this.choice.chosen;
    if (this.isCreating) return '创建中';
    return length ? `创建(${length})` : '创建';
  }

  type(name: string) {
    this.draft.change({ name });
  }

  async changePicture() {
    const picture = await this.upload.pick(NEW_GROUP);
    if (picture) this.draft.change({ picture });
  }

  togglePublic() {
    const { isPublic, game } = this.values;
    this.draft.change({ isPublic: !isPublic });
    if (!isPublic && !game) void this.chooseGame();
  }

  async chooseGame() {
    const { act, whileHere } = this.scope;
    const games = await act('games', () => whileHere(gameCatalogue.getCatalogueGames()));
    const game = games && (await chooseGroupGame(games, this.values.game));
    if (game) this.draft.change({ game });
  }

  async submit() {
    const { choice, upload, scope } = this;
    const { name, isPublic, game } = this.values;
    if (this.isCreating) return;
    if (upload.progress !== undefined) return showWarningToast('群头像还在上传，请稍候');
    if (!name.trim() && !choice.chosen.length) return showWarningToast('请填写群名称或选择成员');
    if (isPublic && !game) return showWarningToast('公开群请选择所属游戏');
    const wanted = name.trim() || nameAfter(choice.chosen);
    const sent = await this.draft.send(() => this.send(wanted), { done: '群聊已创建', closing: scope });
    if (!sent) return;
    upload.abandon(NEW_GROUP);
    const { imGroupId, groupName, faceUrl } = sent.result;
    const conversationId = conversationIdOf({ type: 'group', targetId: imGroupId });
    scope.replace(pages.chat, { conversationId, name: groupName || wanted, avatar: faceUrl });
  }

  private async send(name: string) {
    const { picture, isPublic, game } = this.values;
    if (picture) requirePictureId(picture.ossId);
    return createGroup({
      name,
      memberIds: this.choice.chosen.map(({ id }) => id),
      faceOssId: picture?.ossId,
      publicGameId: isPublic ? game?.id : undefined,
    });
  }
}

/** The default name of a group. It uses public names, not the user's private remarks. */
export function nameAfter(people: readonly Pick<UserProfile, 'nickname' | 'username'>[]): string {
  const more = people.length > MAX_NAMES ? '等' : '';
  const names = people.slice(0, MAX_NAMES).map(userDisplayName);
  const characters = [...`${names.join('、')}${more}`];
  return characters.slice(0, MAX_DEFAULT_NAME_LENGTH).join('');
}
