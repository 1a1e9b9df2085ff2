import { gamesIn } from '../../games/games';
import { resourceUrl } from '../../resources';
import { type Call, pageOf, type Routes } from '../../routes';
import { accountWithAnyId } from '../../user/public_user';
import type { World } from '../../world';
import { checkMayCreate, createOwnGroup } from './changes/creation';
import { dissolve } from './changes/leaving';
import { changeAppearance, publishNotice } from './changes/settings';
import { roles, summaryOf } from './group';
import { groupLedBy, groupsIn } from './groups';
import { groupCard, groupDetail, listedGroup } from './views';

export const groupRoutes: Routes = {
  'GET /app/group/canCreate': ({ world, me }) => checkMayCreate(world, me),

  'POST /app/group': ({ world, me, text, texts, flag }) => {
    const friendIds = [...new Set(texts('memberUserIds'))];
    const group = createOwnGroup(world, me, {
      name: text('groupName').trim(),
      introduction: text('introduction').trim(),
      faceUrl: pictureOf(world, text('faceOssId')),
      friends: friendIds.map((id) => accountWithAnyId(world, id)),
      isPublic: flag('isPublic'),
      gameId: text('gameId'),
    });
    return groupCard(group);
  },

  /** Null leaves a field unchanged. */
  'PUT /app/group/profile': ({ world, me, text, sent }) => {
    const given = (field: string) => (sent[field] == null ? undefined : text(field).trim());
    const faceOssId = given('faceOssId');
    changeAppearance(world, me, text('imGroupId'), {
      name: given('groupName'),
      introduction: given('introduction'),
      ...(faceOssId && { faceUrl: pictureOf(world, faceOssId) }),
    });
  },

  'PUT /app/group/introduction': ({ world, me, text }) => {
    const introduction = text('text').trim();
    changeAppearance(world, me, text('imGroupId'), { introduction });
    return { text: introduction, imSummary: summaryOf(introduction) };
  },

  'PUT /app/group/notice': ({ world, me, text }) => {
    const notice = text('text').trim();
    publishNotice(world, me, text('imGroupId'), notice);
    return { text: notice, imSummary: summaryOf(notice) };
  },

  'POST /app/group/dissolve': ({ world, me, text }) =>
    dissolve(world, groupLedBy(world, me, text('imGroupId'), roles.owner)),

  'GET /app/group/detail': ({ world, me, text }) => {
    const group = groupsIn(world).find(text('imGroupId').trim());
    return group?.has(me) ? groupDetail(world, group) : null;
  },

  'GET /app/group/resolve': ({ world, me, text }) => {
    const group = groupsIn(world).withNumber(text('groupNo').trim());
    return group && (group.isOpenToStrangers || group.has(me)) ? groupCard(group) : null;
  },

  'GET /app/group/community': (call) => {
    const gameId = call.text('gameId').trim();
    const listed = listedGroups(call).filter((group) => !gameId || group.gameId === gameId);
    return pageOf(
      listed.map((group) => listedGroup(call.world, group)),
      call,
    );
  },

  'GET /app/group/community/games': (call) =>
    gamesIn(call.world)
      .map(({ id, gameName, iconUrl }) => ({
        gameId: id,
        gameName,
        iconUrl,
        groupCount: listedGroups(call).filter(({ gameId }) => gameId === id).length,
      }))
      .filter(({ groupCount }) => groupCount),
};

const pictureOf = (world: World, ossId: string) => (ossId ? resourceUrl(world, ossId) : '');

/** Largest first. */
const listedGroups = ({ world }: Call) =>
  groupsIn(world)
    .all()
    .filter(({ isListed }) => isListed)
    .sort((one, other) => other.memberCount - one.memberCount);
