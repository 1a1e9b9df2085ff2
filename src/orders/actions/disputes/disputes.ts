import { featureSwitches } from '@/core/config/feature_switches';
import { FormDraft } from '@/ui_kit/inputs/form_draft';
import { askText } from '@/ui_kit/prompts/text_prompt_dialog';
import { actForSure, postDisputeWithdrawal, postOrderDispute } from '../../orders_api';
import { orderSideOf } from '../../rules/order_guidance';
import type { OrderFlow } from '../order_action_runner';
import { collectEvidence } from './evidence';

const MAX_LENGTH = 500;

/** Asks the platform to step in. After the settlement that is the after-sales request. */
export const openOrderDispute: OrderFlow = async (run, order) => {
  const draft = new FormDraft(`dispute_${order.id}`, { reason: '', evidence: [] as readonly string[] });
  const isAfterSale = ['REVIEW', 'COMPLETED'].includes(order.status);
  const contact = `售后客服会在${featureSwitches.disputeContactHours}小时内联系您`;
  const buyerHint = '请说明争议原因和希望平台处理的事项';
  const providerHint = '请说明争议原因（例如：老板约好时间不上线、拖延确认）和希望平台处理的事项';
  const reason = await askText({
    ...(isAfterSale
      ? {
          title: '申请售后',
          hint: '请说明服务存在的问题和希望平台怎么处理',
          note: `每张订单完成后只能申请一次售后。提交后${contact}，并提出售后方案`,
        }
      : {
          title: '申请平台介入',
          hint: orderSideOf(order) === 'provider' ? providerHint : buyerHint,
          note: `申请介入后，${contact}解决问题，并提出售后方案`,
        }),
    maxLength: MAX_LENGTH,
    confirmLabel: '下一步',
    draft,
  });
  if (!reason) return;
  const evidence = await collectEvidence(run, order, draft.values.evidence);
  if (!evidence || !run.scope.isShown) return;
  draft.change({ evidence });
  const send = () =>
    actForSure(
      order,
      () => postOrderDispute(order, reason, evidence),
      (now) => now?.status === 'DISPUTE',
    );
  await run.change(order, send, `${isAfterSale ? '售后' : '纠纷'}已提交，客服会尽快处理`);
  draft.forget();
};

export const withdrawOrderDispute: OrderFlow = async (run, order) => {
  const { dispute } = order;
  if (!dispute) return;
  const draft = new FormDraft(`withdrawal_${dispute.id}`, { reason: '' });
  const reason = await askText({
    title: '撤回纠纷',
    hint: '请填写撤回原因，订单将恢复到纠纷前状态',
    maxLength: MAX_LENGTH,
    confirmLabel: '下一步',
    destructive: true,
    draft,
  });
  if (!reason || !run.scope.isShown) return;
  const withdraw = () =>
    actForSure(
      order,
      () => postDisputeWithdrawal(dispute, reason),
      (now) => now?.dispute?.status === 'CANCELLED',
    );
  await run.change(order, withdraw, '已撤回，订单恢复到纠纷前状态');
  draft.forget();
};
