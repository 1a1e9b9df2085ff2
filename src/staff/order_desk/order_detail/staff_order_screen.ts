import { makeAutoObservable } from 'mobx';
import { followNews } from '@/chat_service/notice_service';
import { gameCatalogue } from '@/games/game_catalogue';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchStaffOrder, staffOrderChanges } from '../order_desk_api';
import type { StaffOrder } from '../staff_order';
import { type StaffOrderAction, StaffOrderActions } from '../staff_order_actions';

/** One order in the care of customer service, as it is now. */
export class StaffOrderScreen {
  order: StaffOrder | undefined;
  private readonly actions: StaffOrderActions;

  constructor(
    private readonly scope: ScreenScope,
    private readonly orderId: string,
    known: StaffOrder | undefined,
  ) {
    this.order = known;
    this.actions = new StaffOrderActions(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    // Also while an action runs: of two answers the newer one counts, so no notice is lost.
    followNews(scope, this.refresh);
    scope.own(
      staffOrderChanges.listen(({ id, news }) => {
        if (id !== orderId || !news) return;
        // Whatever was asked for before the change is out of date.
        scope.overtake('load');
        this.order = news as StaffOrder;
      }),
    );
  }

  load() {
    gameCatalogue.prepare();
    return this.refresh();
  }

  /** When it fails, the order stays as it was. */
  refresh() {
    return this.scope.latest(
      'load',
      () => fetchStaffOrder(this.orderId),
      (order) => {
        this.order = order;
      },
    );
  }

  /** For who asks for it himself: with the order in sight a failure is a toast. */
  async pull() {
    await this.refresh();
    if (this.order) this.scope.tellFailure('load');
  }

  get failure() {
    return this.order ? undefined : this.scope.failure('load');
  }

  get isBusy() {
    return this.actions.busyOrderId !== undefined;
  }

  act(action: StaffOrderAction) {
    return this.order && this.actions.run(this.order, action);
  }

  enterGroup() {
    return this.order && this.actions.enterGroup(this.order);
  }
}
