/*
 * Shows the weather as a pull-to-refresh list with at most one row. The screen model starts from
 * the snapshot that the service already holds, so a reopened page can show it at once. `load` and
 * `refresh` both go through `follow` and differ only in whether the cached snapshot may answer.
 * The view derives its loading, content and failure states from `weather` and `failure`.
 */
import { makeAutoObservable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullHeader } from '@/ui_kit/lists/pull_headers';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import { WeatherCards } from './weather_cards';
import { weatherService } from './weather_service';
import type { WeatherSnapshot } from './weather_snapshot';

export class WeatherScreen {
  weather: WeatherSnapshot | undefined = weatherService.latest;

  constructor(readonly scope: ScreenScope) {
    // `autoBind` lets the view destructure `refresh` and pass it on as a callback. With `deep:
    // false`, only replacing `weather` is tracked, not changes inside it.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.follow(false);
  }

  refresh() {
    return this.follow(true);
  }

  get failure() {
    const failure = this.scope.failure('weather');
    return failure && this.weather ? '更新失败，已保留上次天气' : failure;
  }

  private follow(force: boolean) {
    return this.scope.latest(
      'weather',
      () => weatherService.load(force),
      (weather) => {
        this.weather = weather;
      },
    );
  }
}

export const WeatherMiniProgramPage: PageView<{ title?: string }> = observer(({ title = '' }) => {
  const screen = useScreen((scope) => new WeatherScreen(scope));
  const { weather, failure, refresh } = screen;
  return (
    <PageFrame title={title.trim() || '天气'}>
      <PullToRefreshList
        rows={weather ? [weather] : []}
        row={(shown) => <WeatherCards weather={shown} />}
        onRefresh={refresh}
        header={(mode) => <PullHeader mode={mode} action="更新天气" />}
        isLoading={!weather && !failure}
        loadingText="加载天气"
        failure={failure}
        failureTitle="天气加载失败"
        retryLabel="重新获取天气"
        className="px-16 pb-[calc(env(safe-area-inset-bottom,0px)+20px)]"
      />
    </PageFrame>
  );
});
