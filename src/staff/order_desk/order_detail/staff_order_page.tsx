import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { serviceTypeAccentColor } from '@/games/service_types';
import { FormSectionCard } from '@/orders/components/form_sections';
import { ShownRecordView } from '@/orders/components/shown_record_view';
import { OrderTimeline } from '@/orders/detail/order_timeline';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { StaffOrder } from '../staff_order';
import { buildProgressEntries, orderSourceLabel } from '../staff_order_texts';
import { StaffOrderActionBar } from './staff_order_action_bar';
import {
  StaffDisputeFacts,
  StaffOrderNumbers,
  StaffOrderProofs,
  StaffOrderWishes,
} from './staff_order_facts';
import { StaffOrderHeader } from './staff_order_header';
import { StaffOrderPeople, StaffOrderTeamPanel } from './staff_order_people';
import { StaffOrderScreen } from './staff_order_screen';

interface StaffOrderParams {
  orderId: string;
  /** The order as last loaded, shown until the new answer is there. */
  known?: StaffOrder;
}

/** The order page for customer service. */
export const StaffOrderDetailPage: PageView<StaffOrderParams> = observer(({ orderId, known }) => {
  const screen = useScreen((scope) => new StaffOrderScreen(scope, orderId, known));
  const { order, isBusy } = screen;
  return (
    <PageFrame
      title="订单详情"
      subtitle={order && `${orderSourceLabel(order.source)} · ${order.orderNo}`}
      foot={
        order && (
          <StaffOrderActionBar
            order={order}
            busy={isBusy}
            onChosen={(choice) => (choice === 'group' ? screen.enterGroup() : screen.act(choice))}
          />
        )
      }
    >
      <ShownRecordView shown={screen.shown} noun="订单">
        {(order) => <OrderView screen={screen} order={order} />}
      </ShownRecordView>
    </PageFrame>
  );
});

const OrderView = observer(({ screen, order }: { screen: StaffOrderScreen; order: StaffOrder }) => {
  const { team, dispute, serviceType } = order;
  const progress = buildProgressEntries(order);
  return (
    <div className="flex flex-col gap-12">
      <StaffOrderHeader order={order} />
      <StaffOrderPeople order={order} busy={screen.isBusy} onEnterGroup={screen.enterGroup} />
      {team && <StaffOrderTeamPanel team={team} />}
      <StaffOrderWishes order={order} />
      {dispute && <StaffDisputeFacts dispute={dispute} />}
      <StaffOrderProofs proofs={order.proofs} />
      {progress.length > 0 && (
        <FormSectionCard title="订单进度">
          <OrderTimeline
            events={progress}
            accent={serviceTypeAccentColor(serviceType)}
            formatTime={(time) => formatDateTime(time)}
          />
        </FormSectionCard>
      )}
      <StaffOrderNumbers order={order} />
    </div>
  );
});
