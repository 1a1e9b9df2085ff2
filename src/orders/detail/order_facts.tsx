import { formatMoney } from '@/core/money';
import { formatShortDateTime } from '@/core/values/times';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { FormSectionCard } from '../components/form_sections';
import { CopiedInfoRow, OrderInfoList, OrderInfoRows } from '../components/order_info_row';
import { isEndedStatus } from '../order_status';
import { hasOrderGroup } from '../rules/order_group';
import { orderSideOf } from '../rules/order_guidance';
import { orderAmountText } from '../rules/order_texts';
import type { OrderDispute, ServiceOrder } from '../service_order';

/** The buyer's wishes for the service. */
export function BuyerWishes({ order }: { order: ServiceOrder }) {
  const { buyerNote } = order;
  const facts = [
    ['服务套餐', order.packageName],
    ['服务规格', order.serviceSpec],
    ['区服', order.zoneName],
    ['游戏大区', order.region],
    ['游戏昵称', order.roleName],
    ['当前段位', order.currentRank],
    ['偏好', order.preference],
    ['预约时间', order.scheduleText],
  ] as const;
  if (!buyerNote && !facts.some(([, value]) => value)) return null;
  return (
    <FormSectionCard title="服务需求">
      <OrderInfoList>
        <OrderInfoRows facts={facts} />
      </OrderInfoList>
      {buyerNote && (
        <p className="mt-12 rounded-12 bg-page-background px-12 py-10 text-13 whitespace-pre-wrap wrap-anywhere first:mt-0">
          备注：
          <FoldedText text={buyerNote} />
        </p>
      )}
    </FormSectionCard>
  );
}

const disputeStatuses: Record<string, string> = {
  OPEN: '待处理',
  PROCESSING: '处理中',
  RESOLVED: '已裁定',
  REJECTED: '已驳回',
  CANCELLED: '已撤回',
};

interface DisputeFactsProps {
  order: ServiceOrder;
  dispute: OrderDispute;
}

export const DisputeFacts = ({ order, dispute }: DisputeFactsProps) => (
  <FormSectionCard title="纠纷处理">
    <OrderInfoList>
      <OrderInfoRows
        facts={[
          ['状态', disputeStatuses[dispute.status] ?? dispute.status],
          ['原因', dispute.reason],
          ['说明', dispute.description !== dispute.reason && dispute.description],
          ['裁定说明', dispute.decisionReason],
          ['关闭原因', dispute.closeReason],
          ['退款', dispute.buyerRefundAmount > 0 && orderAmountText(order, dispute.buyerRefundAmount)],
          ['保证金罚款', dispute.depositPenaltyAmount > 0 && formatMoney(dispute.depositPenaltyAmount)],
        ]}
      />
    </OrderInfoList>
  </FormSectionCard>
);

export const OrderFacts = ({ order }: { order: ServiceOrder }) => {
  const { orderNo, settled, settledAmount, reviewed, rating = 5, reviewText } = order;
  const time = (at: Date | undefined) => at && formatShortDateTime(at);
  return (
    <FormSectionCard title="订单信息">
      <OrderInfoList>
        <CopiedInfoRow label="订单号" value={orderNo} />
        <OrderInfoRows
          facts={[
            ['订单群', hasOrderGroup(order) && groupText(order)],
            ['下单时间', time(order.createTime)],
            ['支付时间', time(order.payTime)],
            ['完成时间', time(order.completeTime)],
            ['结算时间', time(order.settledAt)],
            ['结算金额', settled && orderSideOf(order) === 'provider' && formatMoney(settledAmount)],
            ['用户评价', reviewed && [`${rating} 星`, reviewText].filter(Boolean).join(' · ')],
          ]}
        />
      </OrderInfoList>
    </FormSectionCard>
  );
};

const groupText = ({ status, groupNo }: ServiceOrder): string =>
  isEndedStatus(status) ? '订单已结束，订单群已解散' : groupNo || '大神接单后建立';
