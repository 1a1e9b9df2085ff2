import { accountsIn } from '../../accounts';
import { admit } from '../../chat/groups/changes/joining';
import { gamesIn } from '../../games/games';
import { packageTemplatesIn } from '../../games/package_templates';
import { repeatable } from '../../repeats';
import { type Call, pageOf, refuse } from '../../routes';
import { day, isEnded, type Order } from '../order';
import { allOrders, orderFor, orderServiceIn } from '../orders';
import { orderRulesIn } from '../rules';
import { payOutsideRefund } from '../steps/money';
import { takeStep } from '../steps/step';
import { cancel, publish } from '../steps/taking';
import { enterOutsideOrder, isUsed } from './entry';
import { deskView, isWithdrawable, needsCare } from './view';

/** Refuses all accounts except order customer service. */
function checkDesk({ world, me }: Pick<Call, 'world' | 'me'>) {
  if (me !== orderServiceIn(world)) refuse('当前账号不是订单客服', 403);
}

function deskOrder(call: Call): Order {
  checkDesk(call);
  return orderFor(call.world, call.me, call.param('id'), ['ORDER_SERVICE']);
}

const ownOrders = ({ world, me }: Call) => allOrders(world).filter(({ staff }) => staff === me);

export const deskRoutes = repeatable({
  /** Open tasks first, then newest first. */
  'GET /app/staff/order/orders': (call) => {
    checkDesk(call);
    const [status, keyword] = [call.text('status'), call.text('keyword').trim()];
    const matches = (order: Order) =>
      (status ? order.status === status : needsCare(order)) &&
      [order.orderNo, order.outside?.orderNo, order.buyer?.nickname].some((text) => text?.includes(keyword));
    const waits = (order: Order) => order.status === 'PENDING_DISPATCH' || order.outsideRefundCents > 0;
    const rows = ownOrders(call)
      .filter(matches)
      .reverse()
      .sort((a, b) => Number(waits(b)) - Number(waits(a)));
    return pageOf(
      rows.map((order) => deskView(call.world, order)),
      call,
    );
  },

  'GET /app/staff/order/summary': (call) => {
    checkDesk(call);
    const orders = ownOrders(call);
    const count = (status: Order['status']) => orders.filter((order) => order.status === status).length;
    const since = call.world.now() - 30 * day;
    const published = orders.filter(
      ({ source, publishedAt = 0 }) => source === 'HOME_DISPATCH' && publishedAt > since,
    );
    const own = published.filter(({ publishedBy }) => publishedBy);
    const waited = own.reduce((sum, { paidAt = 0, publishedAt = 0 }) => sum + publishedAt - paidAt, 0);
    return {
      pendingDispatchCount: count('PENDING_DISPATCH'),
      hallOpenCount: count('HALL_OPEN'),
      inProgressCount: count('IN_SERVICE'),
      submittedCount: count('SUBMITTED'),
      disputeCount: count('DISPUTE'),
      averageFirstHandlingSeconds30d: own.length ? Math.round(waited / own.length / 1000) : null,
      firstHandlingSampleCount30d: own.length,
      dispatchTimeoutCount30d: published.length - own.length,
    };
  },

  'GET /app/staff/order/options': (call) => {
    checkDesk(call);
    const { world, text } = call;
    const game = gamesIn(world).find(({ id }) => id === text('gameId'));
    const { quoteMinYuan, quoteMaxYuan } = orderRulesIn(world);
    return {
      games: gamesIn(world).map(({ id, gameName }) => ({ gameId: id, gameName })),
      serviceTypes: (game ?? gamesIn(world)[0]!).serviceTypes.map(({ serviceType }) => serviceType),
      packages: packageTemplatesIn(world).filter(
        ({ gameId, serviceType }) => gameId === game?.id && serviceType === text('serviceType'),
      ),
      customMinAmount: quoteMinYuan,
      customMaxAmount: quoteMaxYuan,
    };
  },

  'GET /app/staff/order/buyer-lookup': (call) => {
    checkDesk(call);
    const buyer = accountsIn(call.world).withLoginName(call.text('account').trim()) ?? refuse('未找到该账号');
    return { userId: buyer.id, account: buyer.username, nickname: buyer.nickname, avatar: buyer.avatar };
  },

  'GET /app/staff/order/external-check': (call) => {
    checkDesk(call);
    const used = isUsed(call, call.text('externalOrderNo').trim());
    return { used, message: used ? '这个订单号已经录入过' : '订单号可以使用' };
  },

  'POST /app/staff/order/orders': (call) => {
    checkDesk(call);
    return enterOutsideOrder(call).orderNo;
  },

  'GET /app/staff/order/orders/:id': (call) => deskView(call.world, deskOrder(call)),

  'POST /app/staff/order/orders/:id/publish': (call) => {
    const order = deskOrder(call);
    if (order.status !== 'PENDING_DISPATCH') refuse('订单状态已变化，请刷新后重试');
    publish(call.world, order, call.me);
  },

  /** Withdraws an entry. The payment is settled on the other platform, so the number is free at once. */
  'POST /app/staff/order/orders/:id/cancel': (call) => {
    const { world, me, text } = call;
    const order = deskOrder(call);
    if (!isWithdrawable(order)) refuse(isEnded(order) ? '订单已取消' : '已有大神接单，不能撤销');
    cancel(world, order, { title: '客服撤销了订单', text: text('reason').trim(), by: me });
    if (order.outside) payOutsideRefund(world, order);
  },

  'POST /app/staff/order/orders/:id/freeze': (call) => {
    const order = deskOrder(call);
    if (isEnded(order) || order.frozen) refuse('当前订单不能冻结');
    const reason = call.text('reason').trim();
    order.frozen = { reason, at: call.world.now() };
    takeStep(call.world, order, { title: '订单已冻结', text: reason, by: call.me });
  },

  'POST /app/staff/order/orders/:id/unfreeze': (call) => {
    const order = deskOrder(call);
    if (!order.frozen) refuse('订单没有冻结');
    order.frozen = undefined;
    takeStep(call.world, order, { title: '订单已解冻', text: call.text('reason').trim(), by: call.me });
  },

  'POST /app/staff/order/orders/:id/external-refund': (call) => {
    const order = deskOrder(call);
    if (!order.outsideRefundCents) refuse('没有待退的渠道款项');
    payOutsideRefund(call.world, order);
    takeStep(call.world, order, { title: '渠道款项已退回', text: call.text('remark').trim(), by: call.me });
  },

  'GET /app/staff/order/orders/:id/im-target': (call) => {
    const { group, orderNo } = deskOrder(call);
    if (!group) return refuse('订单群将在大神接单后建立');
    admit(call.world, group, [call.me]);
    return { conversationId: `group_${group.groupId}`, peerId: group.groupId, name: `订单群 ${orderNo}` };
  },
});
