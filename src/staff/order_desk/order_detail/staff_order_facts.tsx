import { formatMoney } from '@/core/money';
import { formatDateTime } from '@/core/values/times';
import { FormSectionCard } from '@/orders/components/form_sections';
import {
  CopiedInfoRow,
  OrderInfoList,
  OrderInfoRow,
  OrderInfoRows,
} from '@/orders/components/order_info_row';
import { isEndedStatus } from '@/orders/order_status';
import { proofKindLabel } from '@/orders/rules/order_proofs';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import type { StaffOrder, StaffOrderDispute, StaffOrderProof } from '../staff_order';
import {
  disputeApplicantLabel,
  isDisputeOpen,
  orderSourceLabel,
  staffDisputeStatusLabel,
} from '../staff_order_texts';
import { PictureGallery } from './picture_gallery';

export function StaffOrderWishes({ order }: { order: StaffOrder }) {
  const facts = [
    ['服务套餐', order.packageName],
    ['规格', order.serviceSpec],
    ['区服', order.zoneName],
    ['游戏大区', order.region],
    ['游戏昵称', order.roleName],
    ['当前段位', order.currentRank],
    ['偏好', order.preference],
    ['预约时间', order.scheduleText],
  ] as const;
  const isKnown = facts.some(([, value]) => value);
  return (
    <FormSectionCard title="服务需求">
      <OrderInfoList>
        <OrderInfoRows facts={isKnown ? facts : [['需求', '买家还没有填写']]} />
      </OrderInfoList>
      {order.buyerNote && (
        <p className="mt-12 rounded-12 bg-accent-tint px-12 py-10 text-12 whitespace-pre-wrap wrap-anywhere">
          买家备注：
          <FoldedText text={order.buyerNote} />
        </p>
      )}
    </FormSectionCard>
  );
}

export function StaffDisputeFacts({ dispute }: { dispute: StaffOrderDispute }) {
  const { status, evidenceUrls } = dispute;
  const isResolved = status === 'RESOLVED';
  return (
    <FormSectionCard
      title="纠纷"
      tag={
        <TonePill
          label={staffDisputeStatusLabel(status)}
          tone={isDisputeOpen(status) ? 'var(--color-danger)' : 'var(--text-color-secondary)'}
        />
      }
    >
      <OrderInfoList>
        <OrderInfoRows
          facts={[
            ['纠纷编号', dispute.disputeNo],
            ['发起方', disputeApplicantLabel(dispute.applicantRole)],
            ['原因', dispute.reason || '—'],
            ['说明', dispute.description],
            ['发起时间', formatDateTime(dispute.createTime, '—')],
            ['买家退款', isResolved && formatMoney(dispute.buyerRefundAmount)],
            ['大神结算', isResolved && formatMoney(dispute.providerSettlementAmount)],
            ['裁定理由', isResolved && dispute.decisionReason],
            ['关闭原因', dispute.closeReason],
          ]}
        />
      </OrderInfoList>
      {evidenceUrls.length > 0 && (
        <div className="mt-12">
          <PictureGallery
            namespace="staff_order_dispute_evidence"
            pictures={evidenceUrls.map((url, index) => ({ url, title: `证据 ${index + 1}` }))}
          />
        </div>
      )}
    </FormSectionCard>
  );
}

export function StaffOrderProofs({ proofs }: { proofs: readonly StaffOrderProof[] }) {
  const pictures = proofs
    .filter(({ url }) => url)
    .map(({ url, kind, uploadedAt }) => ({
      url,
      title: proofKindLabel(kind),
      note: formatDateTime(uploadedAt, '—'),
    }));
  if (!pictures.length) return null;
  return (
    <FormSectionCard title="服务凭证">
      <PictureGallery namespace="staff_order_proof" pictures={pictures} />
    </FormSectionCard>
  );
}

/** The source of the order and its numbers. */
export const StaffOrderNumbers = ({ order }: { order: StaffOrder }) => (
  <FormSectionCard title="订单信息">
    <OrderInfoList>
      <CopiedInfoRow label="订单号" value={order.orderNo} />
      <OrderInfoRows facts={[['来源', orderSourceLabel(order.source)]]} />
      {order.externalOrderNo && <CopiedInfoRow label="第三方订单号" value={order.externalOrderNo} />}
      {order.groupNo ? (
        <CopiedInfoRow label="订单群" value={order.groupNo} name="群号" />
      ) : (
        order.grabTime &&
        isEndedStatus(order.status) && <OrderInfoRow label="订单群" value="订单已结束，订单群已解散" />
      )}
    </OrderInfoList>
  </FormSectionCard>
);
