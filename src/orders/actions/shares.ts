import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { SplitSlot } from '../order_split';
import { postReclaimStalledShare, postSplitShareAccept, postSplitShareReject } from '../order_split_api';
import { actForSure } from '../orders_api';
import type { ServiceOrder } from '../service_order';
import type { OrderActionRunner, OrderFlow } from './order_action_runner';

export const acceptShare: OrderFlow = async (run, order) => {
  const slotNo = order.split?.viewerSlotNo;
  if (slotNo === undefined) return;
  const isSure = await showConfirmDialog({
    title: '接受分份',
    message:
      '接受后你需要上传自己的开始和完单截图，订单完成后按约定比例分成；开始服务后不能再退出。确定接受？',
    confirmLabel: '确定接受',
  });
  if (!isSure || !run.scope.isShown) return;
  const accept = () =>
    actForSure(
      order,
      () => postSplitShareAccept(order.id, slotNo),
      (now) => now?.split?.viewerSlotStatus === 'ACCEPTED',
    );
  await run.change(order, accept, '已接受，记得上传开始截图');
};

/** Refuses an invitation, or gives back what was accepted. */
export const leaveShare: OrderFlow = async (run, order) => {
  const { viewerSlotNo: slotNo, viewerSlotStatus } = order.split ?? {};
  if (slotNo === undefined) return;
  const hasAccepted = viewerSlotStatus === 'ACCEPTED';
  const isSure = await showConfirmDialog(
    hasAccepted
      ? {
          title: '退出分份',
          message: '退出后这份会回到主接单人手里，由他重新安排。确定退出？',
          confirmLabel: '确定退出',
          danger: true,
        }
      : {
          title: '拒绝分份',
          message: '拒绝后这份会回到主接单人手里。确定拒绝？',
          confirmLabel: '确定拒绝',
          danger: true,
        },
  );
  if (!isSure || !run.scope.isShown) return;
  const done = hasAccepted ? '已退出分份' : '已拒绝';
  const leave = () =>
    actForSure(
      order,
      () => postSplitShareReject(order.id, slotNo),
      (now) => !now,
    );
  await run.change(order, leave, done);
};

/** Lets the owner take a share back from a member who never began. */
export const confirmReclaimShare = (run: OrderActionRunner, order: ServiceOrder, share: SplitSlot) =>
  run.once(async () => {
    const { slotNo, member, percent } = share;
    const name = member?.nickname || `第 ${slotNo} 份成员`;
    const isSure = await showConfirmDialog({
      title: '收回这一份',
      message: `「${name}」接手后一直没上传开始截图。收回后第 ${slotNo} 份（${percent}%）并回你名下，对方不再分成并会收到通知。如果对方其实已经服务完，建议先在私聊里催一下。确定收回？`,
      confirmLabel: '确定收回',
      danger: true,
    });
    if (!isSure || !run.scope.isShown) return;
    const reclaim = () =>
      actForSure(
        order,
        () => postReclaimStalledShare(order.id, slotNo),
        (now) => now?.split?.slots.every(({ id }) => id !== share.id) ?? true,
      );
    await run.change(order, reclaim, '已收回，比例已并回你名下');
  });
