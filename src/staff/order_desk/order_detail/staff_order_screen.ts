import { makeAutoObservable } from 'mobx';
import { followNews } from '@/chat_service/notice_service';
import { gameCatalogue } from '@/games/game_catalogue';
import { type ScreenScope, ShownRecord } from '@/ui_kit/screen_model';
import { fetchStaffOrder, staffOrderChanges } from '../order_desk_api';
import type { StaffOrder } from '../staff_order';
import { type StaffOrderAction, StaffOrderActions } from '../staff_order_actions';

/** The page of one order for customer service. */
export class StaffOrderScreen {
  readonly shown: ShownRecord<StaffOrder>;
  private readonly actions: StaffOrderActions;

  constructor(scope: ScreenScope, orderId: string, known: StaffOrder | undefined) {
    this.shown = new ShownRecord(scope, () => fetchStaffOrder(orderId), known);
    this.shown.follow(staffOrderChanges, orderId);
    this.actions = new StaffOrderActions(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    // Reloads during an action too. The newer answer wins, so no notice is lost.
    followNews(scope, this.shown.load);
  }

  load() {
    gameCatalogue.prepare();
    return this.shown.load();
  }

  get order() {
    return this.shown.row;
  }

  get isBusy() {
    return this.actions.runner.isBusy;
  }

  act(action: StaffOrderAction) {
    return this.order && this.actions.run(this.order, action);
  }

  enterGroup() {
    return this.order && this.actions.enterGroup(this.order);
  }
}
