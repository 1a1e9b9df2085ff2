import { observer } from 'mobx-react-lite';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import AppsIcon from '~icons/ic/round-widgets';
import { launchMiniProgram } from './launch_mini_program';
import { type MiniProgramEntry, miniProgramCatalogue } from './mini_program_catalogue';
import { MiniProgramIcon } from './mini_program_icon';

/** Starts with the cached list and refreshes it in the background. */
export const MiniProgramDiscoveryPage: PageView = observer(() => {
  const { scope, load, refresh } = useScreen((own) => {
    const follow = (force: boolean) => own.latest('entries', () => miniProgramCatalogue.load(force));
    return { scope: own, load: () => follow(false), refresh: () => follow(true) };
  });
  const { entries } = miniProgramCatalogue;
  const failure = scope.failure('entries');
  return (
    <PageFrame title="发现小程序">
      <PullToRefreshList
        rows={entries?.length ? [entries] : []}
        row={(shown) => <MiniProgramGrid entries={shown} />}
        onRefresh={entries ? refresh : load}
        isLoading={!entries && !failure}
        loadingText="加载小程序"
        failure={failure && '小程序加载失败'}
        empty={<EmptyStateView icon={AppsIcon} title="暂无可用小程序" />}
        className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
      />
    </PageFrame>
  );
});

const MiniProgramGrid = ({ entries }: { entries: readonly MiniProgramEntry[] }) => (
  <section>
    <h2 className="mb-12 text-15 font-extrabold">推荐小程序</h2>
    <div className="grid grid-cols-4 gap-10">
      {entries.map((entry) => (
        <Tappable
          key={entry.id || entry.appId || entry.url}
          label={`打开${entry.title}`}
          onTap={() => launchMiniProgram(entry)}
          press="shrink"
          className="flex aspect-[0.82] min-w-0 flex-col items-center justify-center rounded-[18px] border bg-surface px-4"
        >
          <MiniProgramIcon url={entry.icon} title={entry.title} id={entry.id} size={48} />
          <span className="mt-8 line-clamp-2 max-w-full text-center text-12 leading-tight wrap-anywhere">
            {entry.title}
          </span>
        </Tappable>
      ))}
    </div>
  </section>
);
