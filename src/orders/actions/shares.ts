import { formatMoney } from '@/core/money';
import { AppError } from '@/core/values/errors';
import type { SplitSlot } from '../order_split';
import { postReclaimStalledShare, postSplitShareAccept, postSplitShareReject } from '../order_split_api';
import { ownPercentText } from '../rules/order_hints';
import { ownIncome, type ServiceOrder } from '../service_order';
import type { OrderActionRunner, OrderFlow } from './order_action_runner';

/** Finds a share. Throws if it has been withdrawn meanwhile. */
export function requireShare({ split }: ServiceOrder, isWanted: (share: SplitSlot) => boolean): SplitSlot {
  const share = split?.slots.find(isWanted);
  if (!share) throw new AppError('这一份刚刚有变化，请刷新后再看');
  return share;
}

const ownShare = (order: ServiceOrder) =>
  requireShare(order, ({ slotNo }) => slotNo === order.split?.viewerSlotNo);

const shareText = (order: ServiceOrder) => `${ownPercentText(order)}（${formatMoney(ownIncome(order))}）`;

export const acceptShare: OrderFlow = async (run, shown) => {
  const order = await run.confirm(shown, (now) => ({
    title: '接受分份',
    message: `接受后你需要上传自己的开始和完单截图，订单完成后按 ${shareText(now)}分成；开始服务后不能再退出。确定接受？`,
    confirmLabel: '确定接受',
  }));
  if (!order) return;
  const accept = () => postSplitShareAccept(order.id, ownShare(order).slotNo);
  await run.change(order, accept, '已接受，记得上传开始截图');
};

const hasAccepted = (order: ServiceOrder) => order.split?.viewerSlotStatus === 'ACCEPTED';

/** Declines an invitation or leaves an accepted share. */
export const leaveShare: OrderFlow = async (run, shown) => {
  const order = await run.confirm(shown, (now) =>
    hasAccepted(now)
      ? {
          title: '退出分份',
          message: `退出后你的 ${shareText(now)}会回到主接单人手里，由他重新安排。确定退出？`,
          confirmLabel: '确定退出',
          danger: true,
        }
      : {
          title: '拒绝分份',
          message: `拒绝后你的 ${shareText(now)}会回到主接单人手里。确定拒绝？`,
          confirmLabel: '确定拒绝',
          danger: true,
        },
  );
  if (!order) return;
  const leave = () => postSplitShareReject(order.id, ownShare(order).slotNo);
  await run.change(order, leave, hasAccepted(order) ? '已退出分份' : '已拒绝');
};

/** Lets the owner reclaim a share from a member who never started. */
export function confirmReclaimShare(run: OrderActionRunner, shown: ServiceOrder, { id }: SplitSlot) {
  const reclaim = async () => {
    const order = await run.confirm(shown, (now) => {
      const { slotNo, member, percent } = requireShare(now, (share) => share.id === id);
      const name = member?.nickname || `第 ${slotNo} 份成员`;
      return {
        title: '收回这一份',
        message: `「${name}」接手后一直没上传开始截图。收回后第 ${slotNo} 份（${percent}%）并回你名下，对方不再分成并会收到通知。如果对方其实已经服务完，建议先在私聊里催一下。确定收回？`,
        confirmLabel: '确定收回',
        danger: true,
      };
    });
    if (!order) return;
    const { slotNo } = requireShare(order, (share) => share.id === id);
    await run.change(order, () => postReclaimStalledShare(order.id, slotNo), '已收回，比例已并回你名下');
  };
  return run.once(reclaim, { order: shown });
}
