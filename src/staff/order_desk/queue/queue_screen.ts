import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { followNews } from '@/chat_service/notice_service';
import { preload, push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { PagerList } from '../../components/pager_list';
import {
  fetchStaffOrderSummary,
  fetchStaffOrders,
  QUEUE_PAGE_SIZE,
  staffOrderChanges,
} from '../order_desk_api';
import type { StaffOrder, StaffOrderSummary } from '../staff_order';
import { type StaffOrderAction, StaffOrderActions } from '../staff_order_actions';

/** The first filter shows all open orders. */
export const queueFilters = [
  { value: '', label: '跟进中' },
  { value: 'PENDING_DISPATCH', label: '待我处理' },
  { value: 'HALL_OPEN', label: '大厅待抢' },
  { value: 'IN_SERVICE', label: '服务中' },
  { value: 'SUBMITTED', label: '待确认' },
  { value: 'DISPUTE', label: '纠纷' },
];

/** The orders that the signed-in staff member looks after. */
export class QueueScreen {
  status = '';
  summary: StaffOrderSummary | undefined;
  readonly list: PagerList<StaffOrder>;
  private readonly actions: StaffOrderActions;

  constructor(private readonly scope: ScreenScope) {
    this.list = new PagerList(scope, (pageNum) => fetchStaffOrders(pageNum, this.status), QUEUE_PAGE_SIZE);
    this.actions = new StaffOrderActions(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.list.follow(staffOrderChanges, ({ id }) => id);
    scope.onClose(staffOrderChanges.listen(this.loadSummary));
    followNews(scope, this.catchUp);
  }

  async load() {
    void preload(pages.staffOrder);
    await this.refresh();
  }

  async refresh() {
    await Promise.all([this.list.refresh(), this.loadSummary()]);
  }

  private catchUp() {
    void this.list.catchUp();
    void this.loadSummary();
  }

  private loadSummary() {
    return this.scope.latest('summary', fetchStaffOrderSummary, (summary) => {
      this.summary = summary;
    });
  }

  chooseStatus(status: string) {
    if (status === this.status) return;
    this.status = status;
    void this.list.startAnew();
  }

  isBusyWith(order: StaffOrder) {
    return this.actions.runner.isBusyWith(order);
  }

  act(order: StaffOrder, action: StaffOrderAction) {
    return this.actions.run(order, action);
  }

  async open(order: StaffOrder) {
    await push(pages.staffOrder, { orderId: order.id, known: order });
    this.catchUp();
  }
}
