import { makeAutoObservable } from 'mobx';
import { gameCatalogue } from '@/games/game_catalogue';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ProviderRankEntry, ProviderRankMetric, ProviderRankPeriod } from '../public_provider';
import { fetchProviderRank } from '../public_provider_api';

/** The ranking of providers for a measure and a period. */
export class ProviderRanking {
  metric: ProviderRankMetric = 'orders';
  period: ProviderRankPeriod = 'day';
  private latest: readonly ProviderRankEntry[] = [];

  constructor(
    readonly scope: ScreenScope,
    readonly limit: number,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isLoading() {
    return this.scope.isBusy('ranking');
  }

  get failure() {
    return this.scope.failure('ranking');
  }

  /** Empty after a failure, as the old entries may belong to another period. */
  get entries() {
    return this.failure ? [] : this.latest;
  }

  load() {
    // The rows show the names of games.
    gameCatalogue.prepare();
    return this.reload();
  }

  reload() {
    return this.scope.latest(
      'ranking',
      () => fetchProviderRank(this.metric, this.period, this.limit),
      (entries) => {
        this.latest = entries;
      },
    );
  }

  showMetric(metric: ProviderRankMetric) {
    if (metric === this.metric) return;
    this.metric = metric;
    void this.reload();
  }

  showPeriod(period: ProviderRankPeriod) {
    if (period === this.period) return;
    this.period = period;
    void this.reload();
  }
}
