/*
 * Lets providers read and edit their own record. Edits other than list visibility go through
 * editableProvider, which needs an enabled provider with a contract in force; reading needs only a
 * provider record. Profile and shop carry separate versions, and changeProfile and changeShop
 * refuse an outdated one before they write. Package listing and service zones are changed
 * directly, without a version.
 */
import type { Account } from '../accounts';
import { gamesIn } from '../games/games';
import { vipLevelName } from '../member/vip_levels';
import { hasFullHands } from '../orders/hall/capacity';
import { resourceUrl } from '../resources';
import { type Call, type Routes, refuse } from '../routes';
import type { World } from '../world';
import { contractsOf, firstApprovedOf } from './career/records';
import { isInForce } from './contracts/contract';
import { contractSummary } from './contracts/view';
import { type Provider, packageKey, packagesOf, providerOf } from './providers';
import { shopRecord } from './public_record';
import type { Authorization } from './rights/authorization';

/** The routes for a provider's own record. */
export const ownProviderRoutes: Routes = {
  'GET /app/provider/identity': ({ world, me }) => providerOf(world, me) !== undefined,

  'GET /app/provider/me': ({ world, me }) => ownRecord(world, ownProvider(world, me)),

  'PUT /app/provider/accept-status': (call) => {
    const provider = editableProvider(call);
    // Finding the value in the list narrows the text to the allowed type; anything else gives
    // undefined and is refused before the profile changes.
    const status = (['INSTANT', 'BUSY', 'BOOKABLE'] as const).find(
      (one) => one === call.text('acceptStatus'),
    );
    changeProfile(provider, call.int('version'), { acceptStatus: status ?? refuse('接单状态不正确') });
  },

  'PUT /app/provider/home-list-visible': ({ world, me, flag, int }) =>
    changeProfile(ownProvider(world, me), int('version'), { homeListVisible: flag('visible') }),

  'PUT /app/provider/packages/listing': (call) => {
    const provider = editableProvider(call);
    // The key joins direction and template, so the same template can be closed in one direction
    // and listed in another.
    const key = packageKey(call.text('authorizationId'), call.text('packageTemplateId'));
    const offer = packagesOf(call.world, provider).find(
      ({ authorization, id }) => packageKey(authorization.id, id) === key,
    );
    if (!offer) refuse('套餐不存在');
    const isListed = call.flag('listed');
    // The conditions apply to listing only. Taking a package off the list is possible without a
    // membership and in a paused direction.
    if (isListed && !provider.vipLevel) refuse('开通大神权益后，套餐会自动上架', 4292);
    if (isListed && offer.vipLocked && !offer.closed) {
      refuse(`这个套餐需要${vipLevelName(offer.minVipLevel)}及以上`, 4293);
    }
    if (isListed && offer.authorization.status !== 'ACTIVE') refuse('这个服务方向已暂停，恢复后才能上架');
    // Only closed packages are stored, so one is listed unless its key is in the set. With A and B
    // closed, listing B leaves A; closing B again gives A and B.
    const others = [...provider.closedPackages].filter((closed) => closed !== key);
    provider.closedPackages = new Set(isListed ? others : [...others, key]);
  },

  'PUT /app/provider/service-zones': (call) => {
    // Searches the provider's own authorizations only, so the id of someone else's is refused as
    // unknown.
    const authorization = editableProvider(call).authorizations.find(
      ({ id }) => id === call.text('authorizationId'),
    );
    if (!authorization) refuse('服务授权不存在');
    const known = gameOf(call.world, authorization).zones.map(({ id }) => id);
    const chosen = call.texts('zoneIds');
    // At least one zone is needed and each must belong to the game. The choice then replaces the
    // old list as a whole.
    if (!chosen.length || chosen.some((id) => !known.includes(id))) refuse('请选择有效的区服');
    authorization.zoneIds = chosen;
  },

  'PUT /app/provider/page/games': (call) => {
    const provider = editableProvider(call);
    const gameIds = call.texts('gameIds');
    // A game counts as served if any authorization names it, whatever the status of that
    // authorization.
    const isServed = (id: string) => provider.authorizations.some(({ gameId }) => gameId === id);
    if (gameIds.length < 1 || gameIds.length > 3 || !gameIds.every(isServed))
      refuse('请选择 1 到 3 个展示游戏');
    changeProfile(provider, call.int('version'), { displayGameIds: gameIds });
  },

  'PUT /app/provider/page/skill': (call) => {
    const skillImageOssIds = call.texts('skillImageOssIds');
    if (skillImageOssIds.length > 20) refuse('技能图片最多 20 张');
    // The addresses are dropped here. The calls come before the change, so an id that makes them
    // fail stops the save.
    for (const ossId of skillImageOssIds) resourceUrl(call.world, ossId);
    changeProfile(editableProvider(call), call.int('version'), {
      skillText: call.text('skillText'),
      skillImageOssIds,
    });
  },

  'PUT /app/provider/page/tags': (call) => {
    const provider = editableProvider(call);
    const [tags, tagColors] = [call.texts('tags'), call.texts('tagColors')];
    // Tags and colours are saved in one change and so share one version step.
    changeShop(provider, call.int('version'), { tags, tagColors });
  },

  'PUT /app/provider/page': (call) => {
    const { world, text, int } = call;
    const provider = editableProvider(call);
    const mediaOssIds = call.texts('mediaOssIds');
    // A missing cover becomes an empty id, which the loop below leaves out.
    const coverOssId = call.sent.coverOssId ? text('coverOssId') : '';
    for (const ossId of coverOssId ? [coverOssId, ...mediaOssIds] : mediaOssIds) resourceUrl(world, ossId);
    // Checked before the shop is touched. Otherwise an outdated profile version would be noticed
    // only after the shop had been saved, leaving half of the page changed.
    if (int('profileVersion') !== provider.version) refuse(outdated);
    changeShop(provider, int('shopVersion'), {
      announcement: text('announcement'),
      coverAssetId: text('coverAssetId'),
      coverOssId,
      mediaOssIds,
      status: 'PUBLISHED',
    });
    // The version sent was compared above, so the current one is passed and this second write goes
    // through.
    changeProfile(provider, provider.version, { primaryGameId: text('primaryGameId') });
  },
};

const outdated = '资料已在别处更新，请刷新后重试';

const ownProvider = (world: World, me: Account): Provider =>
  providerOf(world, me) ?? refuse('大神档案不存在');

/** Refuses disabled providers and those without a contract, who have read-only access. */
function editableProvider({ world, me }: Call): Provider {
  const provider = ownProvider(world, me);
  if (provider.status === 'DISABLED') refuse('大神档案已停用，暂不能修改');
  // One contract in force is enough, whatever state the others are in.
  if (!contractsOf(world, me).some((contract) => isInForce(world, contract)))
    refuse('服务合同已到期，暂不能修改');
  return provider;
}

function changeProfile(provider: Provider, version: number, changes: Partial<Provider>) {
  if (version !== provider.version) refuse(outdated);
  // The new version is applied last and wins over one in the changes. Version 4 becomes 5, so a
  // second save that still sends 4 is refused.
  Object.assign(provider, changes, { version: version + 1 });
}

/**
 * The shop counts its own versions, so saving the profile does not make an open shop form
 * outdated.
 */
function changeShop({ shop }: Provider, version: number, changes: Partial<Provider['shop']>) {
  if (version !== shop.version) refuse(outdated);
  Object.assign(shop, changes, { version: version + 1 });
}

const gameOf = (world: World, { gameId }: Authorization) => gamesIn(world).find(({ id }) => id === gameId)!;

const ownRecord = (world: World, provider: Provider) => {
  const { account } = provider;
  const contracts = contractsOf(world, account);
  // Prefers the last contract in force, then simply the last one. Without contracts it stays
  // undefined, and so does the contract field.
  const current = contracts.findLast((contract) => isInForce(world, contract)) ?? contracts.at(-1);
  // A shop with version 0 has not been saved yet and is sent as null. Each package carries the id
  // of its authorization instead of the whole object.
  return {
    profile: profileRecord(world, provider),
    authorizations: provider.authorizations.map((one) => authorizationRecord(world, one)),
    shop: provider.shop.version ? shopRecord(world, provider) : null,
    packages: packagesOf(world, provider).map(({ authorization, ...offer }) => ({
      ...offer,
      authorizationId: authorization.id,
      minVipLevelName: vipLevelName(offer.minVipLevel),
    })),
    contract: current && contractSummary(world, current),
    contracts: contracts.map((contract) => contractSummary(world, contract)),
    currentHr: adviserRecord(firstApprovedOf(world, account)?.adviser),
  };
};

/**
 * The version sent here is what the client returns with its next profile change. List visibility
 * goes out as the text 1 or 0, while orderFull is passed on as computed.
 */
const profileRecord = (world: World, provider: Provider) => ({
  providerNo: provider.providerNo,
  publicUserId: provider.account.username,
  primaryGameId: provider.primaryGameId,
  displayGameIds: provider.displayGameIds,
  displayName: provider.account.nickname,
  introduction: provider.introduction,
  skillText: provider.skillText,
  skillImageOssIds: provider.skillImageOssIds,
  skillImageUrls: provider.skillImageOssIds.map((ossId) => resourceUrl(world, ossId)),
  status: provider.status,
  disableReason: provider.disableReason,
  version: provider.version,
  acceptStatus: provider.acceptStatus,
  orderFull: hasFullHands(world, provider),
  homeListVisible: provider.homeListVisible ? '1' : '0',
});

function authorizationRecord(world: World, authorization: Authorization) {
  const { gameName, iconUrl, zones } = gameOf(world, authorization);
  // Takes the refusal out of the copied fields, so it is sent only as decisionReason, empty if
  // there is none.
  const { refusal = '', ...plain } = authorization;
  return {
    ...plain,
    gameName,
    gameIconUrl: iconUrl,
    decisionReason: refusal,
    zoneNames: authorization.zoneIds.map((zoneId) => zones.find(({ id }) => id === zoneId)?.zoneName),
  };
}

function adviserRecord(adviser: Account | undefined) {
  // Answers null, so the field is still present in the record when there is no approved
  // application or adviser.
  if (!adviser) return null;
  const { username, nickname, imUserId, avatar } = adviser;
  return { publicUserId: username, nickname, imUserId, avatar };
}
