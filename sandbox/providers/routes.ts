import { accountsIn } from '../accounts';
import { badgesIn } from '../badges/badges';
import { activeBadgesOf } from '../badges/user_badges';
import { tellOfProfile } from '../chat/people/profiles';
import { accountWith } from '../control';
import { anyone, type Call, pageOf, type Routes, refuse } from '../routes';
import { type World, worldPart } from '../world';
import { favouritesIn } from './favourites';
import {
  type Provider,
  packagesOf,
  providerOf,
  providersIn,
  providerWithPublicId,
  serviceTypesOf,
} from './providers';
import { publicRecord } from './public_record';
import { rankingOf } from './rankings';

const figures = {
  certifiedCount: '1,286',
  averageRating: '4.9',
  completedCount: '3.2万',
  completionRate: '98%',
};
const blankFigures = { certifiedCount: '', averageRating: '', completedCount: '', completionRate: '' };
const displayIn = worldPart(() => ({ figures }));

export const providerRoutes: Routes = {
  'GET /app/providers/page': (call) =>
    pageOf(
      providersFor(call).map((provider) => publicRecord(call.world, provider, call.me, call.text('gameId'))),
      call,
    ),

  'GET /app/providers/rank': ({ world, text, int }) =>
    rankingOf(world, text('metric'), text('period')).slice(0, int('limit', 50)),

  'GET /app/providers/list-display': anyone(({ world }) => displayIn(world).figures),

  'GET /app/providers/badges': ({ world }) =>
    badgesIn(world)
      .filter(({ badgeCode }) => ['avatar', 'gold', 'fun', 'rank', 'platform', 'coach'].includes(badgeCode))
      .map(({ badgeCode, badgeName, iconUrl }) => ({ badgeCode, badgeName, iconUrl })),

  'GET /app/providers/service-tags': ({ world, text }) => {
    const providers = text('imUserIds')
      .split(',')
      .map((id) => accountsIn(world).withImUserId(id))
      .map((account) => account && providerOf(world, account))
      .filter((provider) => provider !== undefined);
    return Object.fromEntries(
      providers.map((provider) => [provider.account.imUserId, serviceTypesOf(provider)]),
    );
  },

  'GET /app/providers/:publicUserId': ({ world, me, param }) => {
    const provider = providerWithPublicId(world, param('publicUserId'));
    const record = publicRecord(world, provider, me);
    if (!provider.packagesUnreadable) return record;
    return { ...record, packages: record.packages.map((offer) => ({ ...offer, packageTemplateId: 0 })) };
  },

  'GET /app/providers/:publicUserId/reviews': (call) =>
    pageOf(providerWithPublicId(call.world, call.param('publicUserId')).reviews, call),

  'POST /app/provider/favorite': ({ world, me, text }) => {
    const { account } = providerWithPublicId(world, text('publicUserId'));
    if (account.id === me.id) refuse('不能收藏自己');
    favouritesIn(world).set(me.id, [account.id, ...favouritesWithout(world, me.id, account.id)]);
  },

  'GET /app/provider/favorite/page': (call) =>
    pageOf(
      (favouritesIn(call.world).get(call.me.id) ?? []).map((id) => favouriteEntry(call, id)),
      call,
    ),

  'GET /app/provider/favorite/count': ({ world, me }) => favouritesIn(world).get(me.id)?.length ?? 0,

  'DELETE /app/provider/favorite/:publicUserId': ({ world, me, param }) => {
    const account = accountsIn(world).withUsername(param('publicUserId')) ?? refuse('大神不存在或已下线');
    favouritesIn(world).set(me.id, favouritesWithout(world, me.id, account.id));
  },
};

/** Former providers stay listed, with a reason. */
function favouriteEntry({ world, me }: Call, id: string) {
  const account = accountsIn(world).find(id)!;
  const provider = providerOf(world, account);
  const available = provider?.status === 'ACTIVE';
  return {
    id,
    publicUserId: account.username,
    available,
    displayName: account.nickname,
    avatarUrl: account.avatar,
    unavailableReason: available ? '' : provider?.disableReason || '大神已停止接单',
    provider: provider && available ? publicRecord(world, provider, me) : null,
  };
}

const favouritesWithout = (world: World, admirerId: string, providerId: string) =>
  (favouritesIn(world).get(admirerId) ?? []).filter((id) => id !== providerId);

/** The visible providers that match the filter. */
function providersFor({ world, text }: Call): Provider[] {
  const [keyword, gameId, zoneId, serviceType] = ['keyword', 'gameId', 'zoneId', 'serviceType'].map(text);
  const offers = (provider: Provider) =>
    packagesOf(world, provider).some(
      (offer) =>
        offer.listed &&
        (!gameId || offer.gameId === gameId) &&
        (!zoneId || offer.zoneIds.includes(zoneId)) &&
        (!serviceType || offer.serviceType === serviceType),
    );
  const isWanted = ({ account, providerNo }: Provider) =>
    (!keyword || account.nickname.includes(keyword) || [account.username, providerNo].includes(keyword)) &&
    (!text('gender') || account.sex === (text('gender') === 'MALE' ? '0' : '1')) &&
    (!text('badgeCode') || holds(world, account.id, text('badgeCode')));
  return providersIn(world).filter(
    (provider) => isListed(provider) && isWanted(provider) && offers(provider),
  );
}

const isListed = ({ status, homeListVisible, shop }: Provider) =>
  status === 'ACTIVE' && homeListVisible && shop.status === 'PUBLISHED';

function holds(world: World, accountId: string, badgeCode: string): boolean {
  const badge = badgesIn(world).find((one) => one.badgeCode === badgeCode);
  const account = accountsIn(world).find(accountId)!;
  return activeBadgesOf(world, account).some(({ badgeId }) => badgeId === badge?.id);
}

export const providerControls = {
  blankFigures(world: World, { blank = true }: { blank?: boolean } = {}) {
    displayIn(world).figures = blank ? blankFigures : figures;
  },

  changeProvider(
    world: World,
    { phone, ...changes }: { phone: string } & Partial<Omit<Provider, 'account'>>,
  ) {
    const provider = providerOf(world, accountWith(world, phone)) ?? refuse('Not a provider');
    Object.assign(provider, changes);
    tellOfProfile(world, provider.account);
  },
};
