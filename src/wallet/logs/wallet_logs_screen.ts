import { makeAutoObservable } from 'mobx';
import { followNews } from '@/chat_service/notice_service';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';
import { type LogRange, type LogType, logRanges, logTypeChoices, walletLogFilter } from './log_filter';
import type { WalletLog } from './wallet_log';
import { fetchWalletLogs } from './wallet_log_api';

export class WalletLogsScreen {
  range: LogRange = 'all';
  type: LogType = 'all';
  readonly list: PagedList<WalletLog>;

  constructor(
    readonly scope: ScreenScope,
    private readonly isProvider: boolean,
  ) {
    this.list = new PagedList(
      scope,
      (pageNum) => fetchWalletLogs(pageNum, 20, walletLogFilter(this.range, this.type)),
      ({ id }) => id,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    followNews(scope, this.list.catchUp);
  }

  load() {
    return this.list.refresh();
  }

  async pickRange() {
    const options = Object.entries(logRanges).map(([value, title]) => ({ value: value as LogRange, title }));
    const range = await showOptionSheet({ title: '选择时间范围', options, selected: this.range });
    if (range) await this.show(range, this.type);
  }

  async pickType() {
    const options = logTypeChoices(this.isProvider).map(([value, { label }]) => ({ value, title: label }));
    const type = await showOptionSheet({ title: '选择流水类型', options, selected: this.type });
    if (type) await this.show(this.range, type);
  }

  async show(range: LogRange, type: LogType) {
    if (range === this.range && type === this.type) return;
    Object.assign(this, { range, type });
    this.list.restart();
    await this.load();
  }
}
