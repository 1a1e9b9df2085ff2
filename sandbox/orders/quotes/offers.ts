/*
 * Builds an offer from a request and hands it to `sendOffer`. Providers and order staff have their
 * own entry points, which first check that the caller may issue it. The offer then comes from a
 * package if one is named, or else from the title, description and amount in the request.
 */
import { type ServiceType, serviceTypeIn } from '../../games/games';
import { packagesOf, providerOf } from '../../providers/providers';
import { type Call, refuse } from '../../routes';
import { accountWithAnyId } from '../../user/public_user';
import type { Offer } from '../order';
import { orderServiceIn } from '../orders';
import { checkZone, packageOffer, templateWith } from '../placing';
import { orderRulesIn } from '../rules';
import { sendOffer } from './changes';
import type { Quote } from './quote';

export function offerOfProvider(call: Call): Quote {
  const { world, me, text } = call;
  const provider = providerOf(world, me) ?? refuse('成为大神后才能发单');
  const direction = provider.authorizations.find(({ id }) => id === text('authorizationId'));
  // Refuses an unknown authorization too, as its status is undefined.
  if (direction?.status !== 'ACTIVE') return refuse('这个服务方向暂不能接单');
  const { gameId, serviceType } = direction;
  const soldPackage = packagesOf(world, provider).find(
    ({ id, authorization }) => id === text('packageTemplateId') && authorization === direction,
  );
  // Without this check, an unknown package id would fall through to a custom offer.
  if (text('packageTemplateId') && !soldPackage?.listed) refuse('该套餐已下架，请重新选择');
  const offer = soldPackage
    ? packageOffer(world, soldPackage, text('zoneId'))
    : customOffer(call, gameId, serviceType);
  // Covers packages and custom offers alike. An empty region has already passed `checkZone`, so
  // the game has no regions.
  if (offer.zoneId && !direction.zoneIds.includes(offer.zoneId)) refuse('你还没有开通这个区服');
  return send(call, { issuerType: 'PROVIDER', offer });
}

export function offerOfStaff(call: Call): Quote {
  const { world, me, text } = call;
  if (me !== orderServiceIn(world)) refuse('当前账号不是订单客服', 403);
  const [gameId, serviceType] = [text('gameId'), serviceTypeIn(call)];
  const id = text('packageTemplateId');
  const offer = id
    ? packageOffer(world, templateWith(world, { id, gameId, serviceType }), text('zoneId'))
    : customOffer(call, gameId, serviceType);
  return send(call, { issuerType: 'ORDER_SERVICE', offer });
}

const send = ({ world, me, text }: Call, issue: Pick<Quote, 'issuerType' | 'offer'>) =>
  sendOffer(world, { ...issue, issuer: me, buyer: accountWithAnyId(world, text('buyerPublicUserId')) });

/** A custom offer for one buyer. */
export function customOffer(
  { world, text }: Pick<Call, 'world' | 'text'>,
  gameId: string,
  serviceType: ServiceType,
  names = { title: 'title', description: 'description', amount: 'amount' },
): Offer {
  const { quoteMinYuan, quoteMaxYuan } = orderRulesIn(world);
  const name = text(names.title).trim();
  // Takes at most two decimals: 12.5 becomes 1250 cents, while 12.345 and -3 count as 0. A lone
  // dot fits the pattern but gives NaN, which `|| 0` turns into 0 for the range check below.
  const yuan = /^\d*\.?\d{0,2}$/.test(text(names.amount)) ? Number(text(names.amount)) || 0 : 0;
  checkZone(world, gameId, text('zoneId'));
  if (!name) refuse('请填写订单标题');
  if (yuan < quoteMinYuan || yuan > quoteMaxYuan) refuse(`金额范围为 ${quoteMinYuan} ~ ${quoteMaxYuan}`);
  return {
    gameId,
    serviceType,
    zoneId: text('zoneId'),
    name,
    description: text(names.description).trim(),
    spec: '',
    cents: Math.round(yuan * 100),
  };
}
