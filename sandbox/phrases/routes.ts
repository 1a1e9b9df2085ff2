import { type Account, accountsIn } from '../accounts';
import { groupOf } from '../chat/groups/groups';
import { gamesIn } from '../games/games';
import { isEnded } from '../orders/order';
import { allOrders } from '../orders/orders';
import { resourceUrl } from '../resources';
import { type Call, type Routes, refuse } from '../routes';
import {
  limits,
  type Phrase,
  personalPhrases,
  phraseRoles,
  phraseView,
  platformPhrasesIn,
  rolesOf,
  variableNames,
} from './phrases';

export const phraseRoutes: Routes = {
  'GET /app/quick-phrase/panel': (call) => {
    const { world, me } = call;
    const { order, variables } = chatOf(call);
    return {
      roles: rolesOf(world, me).map((roleType) => ({
        roleType,
        label: phraseRoles[roleType].label,
        categories: Object.keys(phraseRoles[roleType].platform),
        platform: platformPhrasesIn(world)[roleType].map((phrase) => phraseView(world, phrase)),
        personal: personalPhrases(world, me, roleType).map((phrase) => phraseView(world, phrase)),
      })),
      defaultRole: order && (order.buyer === me ? 'BUYER' : 'PROVIDER'),
      variables,
      variableNames,
      personalLimit: limits.personal,
      maxLength: limits.length,
      maxImages: limits.images,
    };
  },

  'POST /app/quick-phrase/personal': (call) => {
    const { world } = call;
    const phrases = phrasesOfRole(call);
    if (phrases.length >= limits.personal) refuse(`每个身份最多添加 ${limits.personal} 条`);
    const phrase: Phrase = { id: world.newId(), version: 1, ...contentOf(call) };
    phrases.push(phrase);
    return phraseView(world, phrase);
  },

  'PUT /app/quick-phrase/personal/sort': (call) => {
    const ids = call.texts('ids');
    const placeOf = ({ id }: Phrase) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
    phrasesOfRole(call).sort((a, b) => placeOf(a) - placeOf(b));
  },

  'PUT /app/quick-phrase/personal/:id': (call) => {
    const { phrase } = findOwn(call);
    if (call.int('version') !== phrase.version) refuse('快捷语已在别处修改，请重新打开后再试', 409);
    Object.assign(phrase, contentOf(call), { version: phrase.version + 1 });
    return phraseView(call.world, phrase);
  },

  'DELETE /app/quick-phrase/personal/:id': (call) => {
    const { phrases, phrase } = findOwn(call);
    phrases.splice(phrases.indexOf(phrase), 1);
  },
};

/** Returns the other user in the chat, and the current order between the two. */
function chatOf({ world, me, text }: Call) {
  const peerId = text('peerId');
  const group = text('conversationType') === 'GROUP' ? groupOf(world, me, peerId) : undefined;
  const peer = group ? undefined : accountsIn(world).withImUserId(peerId);
  const isBetween = (buyer?: Account, provider?: Account) =>
    (buyer === me && provider === peer) || (buyer === peer && provider === me);
  const order = allOrders(world).findLast(
    (one) => !isEnded(one) && (group ? one.group === group : peer && isBetween(one.buyer, one.provider)),
  );
  const game = order && gamesIn(world).find(({ id }) => id === order.offer.gameId);
  const variables = {
    对方昵称: peer?.nickname,
    我的昵称: me.nickname,
    订单号: order?.orderNo,
    游戏: game?.gameName,
  };
  return { order, variables };
}

function phrasesOfRole({ world, me, text }: Call): Phrase[] {
  const role = rolesOf(world, me).find((roleType) => roleType === text('roleType')) ?? refuse('身份不存在');
  return personalPhrases(world, me, role);
}

function findOwn({ world, me, param }: Call) {
  for (const role of rolesOf(world, me)) {
    const phrases = personalPhrases(world, me, role);
    const phrase = phrases.find(({ id }) => id === param('id'));
    if (phrase) return { phrases, phrase };
  }
  return refuse('快捷语不存在');
}

function contentOf({ world, text, texts }: Call) {
  const content = text('content').trim();
  const imageOssIds = texts('imageOssIds');
  for (const ossId of imageOssIds) resourceUrl(world, ossId);
  if (!content && !imageOssIds.length) refuse('请输入快捷语内容或添加图片');
  if ([...content].length > limits.length) refuse(`快捷语最多 ${limits.length} 个字`);
  if (imageOssIds.length > limits.images) refuse(`每条快捷语最多 ${limits.images} 张图片`);
  return { content, imageOssIds };
}
