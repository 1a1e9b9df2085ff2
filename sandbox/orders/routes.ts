import { admit } from '../chat/groups/changes/joining';
import { packageTemplatesIn } from '../games/package_templates';
import { providerOf } from '../providers/providers';
import { firstTime } from '../repeats';
import { type Call, type Routes, refuse } from '../routes';
import { hallIn } from './hall/hall';
import { type Order, type OrderStatus, teamOf } from './order';
import { orderView } from './order_view';
import { allOrders, checkVersion, type OrderRole, orderFor, roleIn } from './orders';
import { bindOutsideOrder } from './outside';
import { orderFromPlatform, orderFromProvider, pay } from './placing';
import { orderRulesIn } from './rules';
import { openDispute, withdrawDispute } from './steps/disputes';
import { addProofs, confirm, review, start, submit } from './steps/serving';
import { accept, cancel, grab, reject } from './steps/taking';

const answer = ({ world, me }: Call, order: Order) => orderView(world, order, me);

/** Idempotent: a repeated request returns the current state of the first result. */
const idempotent = (make: (call: Call) => Order) => (call: Call) => {
  const made = firstTime(call, () => make(call));
  return answer(call, made);
};

const idsIn = ({ texts }: Call, name: string): string[] => [...new Set(texts(name))];

interface Action {
  role: OrderRole;
  in: OrderStatus[];
  run: (call: Call, order: Order) => void;
}

/** The allowed actions by role and status. */
const actions = new Map(
  Object.entries<Action>({
    ACCEPT: {
      role: 'PROVIDER',
      in: ['WAITING_ACCEPT'],
      run: ({ world, me }, order) => accept(world, me, order),
    },
    REJECT: {
      role: 'PROVIDER',
      in: ['WAITING_ACCEPT'],
      run: ({ world, me }, order) => reject(world, me, order),
    },
    START: { role: 'PROVIDER', in: ['ACCEPTED'], run: ({ world, me }, order) => start(world, me, order) },
    SUBMIT: { role: 'PROVIDER', in: ['IN_SERVICE'], run: ({ world, me }, order) => submit(world, me, order) },
    CANCEL: {
      role: 'BUYER',
      in: ['PENDING_PAYMENT', 'PENDING_DISPATCH', 'HALL_OPEN', 'WAITING_ACCEPT'],
      run: ({ world, me }, order) => cancel(world, order, { title: '老板取消了订单', by: me }),
    },
    CONFIRM: { role: 'BUYER', in: ['SUBMITTED'], run: ({ world, me }, order) => confirm(world, order, me) },
    REVIEW: {
      role: 'BUYER',
      in: ['REVIEW'],
      run: ({ world, me, int, text }, order) =>
        review(world, me, order, int('rating'), text('reviewText').trim()),
    },
  }),
);

export const orderRoutes: Routes = {
  'GET /app/service-orders/policy': ({ world }) => {
    const { acceptTimeoutHours, autoConfirmHours, reviewTimeoutDays, ...rules } = orderRulesIn(world);
    const { payTimeoutHours, hallTimeoutMinutes, homeSelfService } = rules;
    return {
      acceptTimeoutHours,
      autoConfirmHours,
      reviewTimeoutDays,
      payTimeoutHours,
      hallTimeoutMinutes,
      homeSelfService,
    };
  },

  'GET /app/service-orders/package-templates': ({ world, text }) =>
    packageTemplatesIn(world).filter(
      ({ gameId, serviceType }) => gameId === text('gameId') && serviceType === text('serviceType'),
    ),

  'GET /app/service-orders/page': (call) => {
    const { text, int } = call;
    const [wanted, unwanted] = [text('statuses'), text('excludeStatuses')].map((list) => list.split(','));
    const all = ordersOn(call);
    const rest = all
      .slice(all.findIndex(({ id }) => id === text('cursor')) + 1)
      .filter(({ status }) => (wanted![0] ? wanted!.includes(status) : !unwanted!.includes(status)));
    const rows = rest.slice(0, int('limit', 20));
    const nextCursor = rest.length > rows.length ? rows.at(-1)!.id : null;
    return { rows: rows.map((order) => answer(call, order)), nextCursor };
  },

  'GET /app/service-orders/status-counts': (call) => {
    const counts: Partial<Record<OrderStatus, number>> = {};
    for (const { status } of ordersOn(call)) counts[status] = (counts[status] ?? 0) + 1;
    return counts;
  },

  'GET /app/service-orders/hall': (call) => {
    const { world, me } = call;
    if (!providerOf(world, me)) refuse('成为大神后才能进入接单大厅');
    hallIn(world).seen.set(me, world.now());
    const open = allOrders(world).filter(
      (order) => order.status === 'HALL_OPEN' && roleIn(world, order, me) === 'PROVIDER',
    );
    return open.sort((a, b) => b.publishedAt! - a.publishedAt!).map((order) => answer(call, order));
  },

  'POST /app/service-orders/hall/leave': ({ world, me }) => void hallIn(world).seen.delete(me),

  'GET /app/service-orders/hall/channel': ({ world, me }) => {
    const provider = providerOf(world, me);
    const live = provider?.authorizations.filter(({ status }) => status === 'ACTIVE') ?? [];
    return {
      groupId: provider ? hallIn(world).group.groupId : '',
      scopes: live.map(({ gameId, serviceType }) => ({ gameId, serviceType })),
    };
  },

  'POST /app/service-orders/external/bind': (call) =>
    answer(call, bindOutsideOrder(call.world, call.me, call.text('externalOrderNo'))),

  'POST /app/service-orders': idempotent(orderFromProvider),

  'POST /app/service-orders/dispatch': idempotent(orderFromPlatform),

  'GET /app/service-orders/:id': (call) => answer(call, orderFor(call.world, call.me, call.param('id'))),

  'POST /app/service-orders/:id/pay': (call) =>
    answer(call, pay(call, orderFor(call.world, call.me, call.param('id'), ['BUYER']))),

  'POST /app/service-orders/:id/grab': idempotent((call) =>
    grab(call.world, call.me, call.param('id'), call.int('version')),
  ),

  'POST /app/service-orders/:id/actions': idempotent((call) => {
    const { world, me, param, text, int } = call;
    const order = orderFor(world, me, param('id'));
    const action = actions.get(text('action')) ?? refuse('不支持的操作');
    if (roleIn(world, order, me) !== action.role) refuse('你没有权限执行此操作', 403);
    if (!action.in.includes(order.status)) refuse('订单状态已变化，请刷新后重试');
    checkVersion(order, int('version'));
    action.run(call, order);
    return order;
  }),

  'POST /app/service-orders/:id/proofs': idempotent((call) => {
    const { world, me, param, text, int } = call;
    const order = orderFor(world, me, param('id'), ['PROVIDER', 'MEMBER']);
    checkVersion(order, int('version'));
    addProofs(world, me, order, text('proofKind'), idsIn(call, 'ossIds'));
    return order;
  }),

  'POST /app/service-orders/:id/disputes': idempotent((call) => {
    const { world, me, param, text } = call;
    const order = orderFor(world, me, param('id'), ['BUYER', 'PROVIDER']);
    openDispute(world, me, order, text('reason').trim(), idsIn(call, 'evidenceOssIds'));
    return order;
  }),

  'POST /app/service-orders/disputes/:id/cancel': idempotent((call) => {
    const { world, me, param, text, int } = call;
    const order = allOrders(world).find(({ dispute }) => dispute?.id === param('id'));
    if (!order || !roleIn(world, order, me)) return refuse('纠纷不存在');
    withdrawDispute(world, me, order, { version: int('version'), reason: text('reason').trim() });
    return order;
  }),

  /** For buyers of external orders. All others are members already. */
  'POST /app/service-orders/:id/group/join': (call) => {
    const order = orderFor(call.world, call.me, call.param('id'), ['BUYER']);
    if (order.group) admit(call.world, order.group, [call.me]);
    return answer(call, order);
  },
};

/** The orders of one side, newest first. */
function ordersOn({ world, me, text }: Call): Order[] {
  const isBuyerSide = text('side') !== 'provider';
  const isOn = (order: Order) =>
    isBuyerSide
      ? order.buyer === me
      : order.provider === me ||
        teamOf(order).includes(me) ||
        order.shares.some(({ member }) => member === me);
  return allOrders(world).filter(isOn).reverse();
}
