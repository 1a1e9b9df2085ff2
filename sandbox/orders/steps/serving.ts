import type { Account } from '../../accounts';
import { providerOf } from '../../providers/providers';
import { resourceUrl } from '../../resources';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { day, hasProof, hour, type Order, ownTime, type Proof, teamOf } from '../order';
import { orderRulesIn } from '../rules';
import { settle } from './money';
import { takeStep } from './step';

const proofLimit = 9;

const proofNames: Record<Proof['kind'], string> = {
  LOGIN: '开局截图',
  FINISH: '结单截图',
  START: '开黑截图',
  END: '结束截图',
};

const allAccepted = ({ shares }: Order) => shares.every(({ status }) => status === 'ACCEPTED');

export function start(world: World, me: Account, order: Order) {
  if (!allAccepted(order)) refuse('还有分份没被接受，全部接受后才能开始');
  const at = world.now();
  order.startedAt = at;
  const stalledAt = ownTime(order, at) + orderRulesIn(world).proofTimeoutHours * hour;
  for (const share of order.shares) share.dueAt = stalledAt;
  takeStep(world, order, { action: 'START', to: 'IN_SERVICE', title: '开始服务', by: me });
}

export function addProofs(world: World, me: Account, order: Order, kind: string, ossIds: string[]) {
  if (order.status !== 'ACCEPTED' && order.status !== 'IN_SERVICE') refuse('现在不能上传凭证');
  if (!teamOf(order).includes(me)) refuse('接受分份后才能上传凭证');
  const kinds: Proof['kind'][] =
    order.offer.serviceType === 'COMPANION' ? ['START', 'END'] : ['LOGIN', 'FINISH'];
  const known = kinds.find((one) => one === kind) ?? refuse('凭证类型不正确');
  const isFinish = known === kinds[1];
  if (isFinish && order.status !== 'IN_SERVICE') refuse('开始服务后再上传');
  if (isFinish && !hasProof(order, me, 'start')) refuse(`请先上传${proofNames[kinds[0]!]}`);
  const own = order.proofs.filter((proof) => proof.uploader === me && proof.kind === known);
  if (!ossIds.length) refuse('请选择图片');
  if (own.length + ossIds.length > proofLimit) refuse(`每类凭证最多 ${proofLimit} 张`);
  const at = world.now();
  const added = ossIds.map((id) => ({ kind: known, url: resourceUrl(world, id), uploader: me, at }));
  order.proofs.push(...added);
  takeStep(world, order, { action: 'PROOF', title: `已上传${proofNames[known]}`, text: me.nickname, by: me });
}

export function submit(world: World, me: Account, order: Order) {
  if (!allAccepted(order)) refuse('还有分份没人接受，收回或等对方接受后才能结单');
  const isProven = teamOf(order).every(
    (provider) => hasProof(order, provider, 'start') && hasProof(order, provider, 'finish'),
  );
  if (!isProven) refuse('还有服务凭证没有上传');
  takeStep(world, order, {
    action: 'SUBMIT',
    to: 'SUBMITTED',
    title: '大神申请结单',
    text: '请核对服务内容后确认完成',
    by: me,
  });
}

export function confirm(world: World, order: Order, by?: Account, at = world.now()) {
  settle(world, order, at);
  order.endedAt = at;
  order.afterSaleEndsAt = ownTime(order, at) + orderRulesIn(world).reviewTimeoutDays * day;
  const provider = providerOf(world, order.provider!);
  if (provider) provider.completedOrders += 1;
  takeStep(world, order, {
    action: 'CONFIRM',
    to: 'REVIEW',
    title: by ? '已确认完成' : '超时未处理，已自动确认',
    text: '订单已结算',
    by,
    at,
  });
}

export function review(world: World, me: Account, order: Order, rating: number, text: string) {
  if (rating < 1 || rating > 5) refuse('请选择 1 到 5 星');
  order.review = { rating, text };
  providerOf(world, order.provider!)?.reviews.unshift({
    reviewerName: me.nickname,
    reviewerAvatarUrl: me.avatar,
    rating,
    content: text,
    reviewTime: world.now(),
  });
  takeStep(world, order, {
    action: 'REVIEW',
    to: 'COMPLETED',
    title: `老板评价了 ${rating} 星`,
    text,
    by: me,
  });
}
