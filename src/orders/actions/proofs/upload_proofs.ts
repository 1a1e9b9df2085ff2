import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import { changeForSure, fetchServiceOrder, postOrderProofs } from '../../orders_api';
import {
  finishKindOf,
  missingProofKind,
  ownProofs,
  PROOF_LIMIT,
  proofKindLabel,
} from '../../rules/order_proofs';
import type { ServiceOrder } from '../../service_order';
import type { OrderActionRunner } from '../order_action_runner';
import { openProofSheet } from './proof_sheet';

/** Lets a provider prove his part: what is due, or another picture of the kind that he asked for. */
export async function uploadProofs(
  run: OrderActionRunner,
  order: ServiceOrder,
  kind = missingProofKind(order),
): Promise<void> {
  if (!kind) {
    return showInfoToast(
      order.status === 'ACCEPTED'
        ? `开始服务后再上传${proofKindLabel(finishKindOf(order))}`
        : '开始和完成凭证都已上传，可以直接申请结单',
    );
  }
  const label = proofKindLabel(kind);
  const room = PROOF_LIMIT - ownProofs(order, kind).length;
  if (room <= 0) return showInfoToast(`${label}已传满 ${PROOF_LIMIT} 张`);
  const picked = await openResourcePicker(run.scope, { maxCount: room, imageQuality: 88 });
  if (!picked.items.length) return reportPickFailure(picked, '服务凭证');

  const before = ownProofs(order, kind).length;
  const send = (ossIds: string[]) => {
    const haveArrived = (now: ServiceOrder) => ownProofs(now, kind).length >= before + ossIds.length;
    return run.change(
      order,
      async () => {
        // Pictures take their time, and others who serve the order prove their part meanwhile.
        const now = await fetchServiceOrder(order.id);
        // After an answer that got lost they are there already.
        return haveArrived(now)
          ? now
          : changeForSure(now, () => postOrderProofs(now, kind, ossIds), haveArrived);
      },
      ossIds.length > 1 ? `${label}已上传 ${ossIds.length} 张` : `${label}已上传`,
    );
  };
  await openProofSheet({ order, kind, picked: picked.items, send });
}
