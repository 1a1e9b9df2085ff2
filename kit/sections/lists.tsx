/*
 * Shows the list component in five situations, chosen by a row of labels: very long, paged, empty,
 * failed and loading. The long list combines what might compete for the same finger: pulling to
 * refresh, swiping a row, a sideways carousel and tiles that can be dragged. Data comes from one
 * array in memory, and short waits stand in for the network.
 */
import { useState } from 'react';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullRefreshHeader, tallPull } from '@/ui_kit/lists/pull_headers';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { ReorderableTileGrid } from '@/ui_kit/lists/reorderable_tile_grid';
import { type SwipeAction, SwipeActionGroup, SwipeActionRow } from '@/ui_kit/lists/swipe_actions';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { PagedList, useScreen } from '@/ui_kit/screen_model';
import RoundCleaningServices from '~icons/ic/round-cleaning-services';
import RoundDelete from '~icons/ic/round-delete';
import RoundInbox from '~icons/ic/round-inbox';
import RoundPushPin from '~icons/ic/round-push-pin';

/**
 * Ten thousand rows, far more than a page could comfortably hold as elements. Indexes divisible by
 * 7 (0, 7, 14 and so on) get the long note, because the remainder 0 counts as false. The name
 * counts from 1 and the id from 0, so 大神 1 号 has id '0'.
 */
const people = Array.from({ length: 10_000 }, (_, index) => ({
  id: `${index}`,
  name: `大神 ${index + 1} 号`,
  note:
    index % 7
      ? '今晚八点之后都可以'
      : '段位认证，报点清楚，输了不甩锅，结束给三条建议，周末全天都在，最好提前预约',
}));

/**
 * Returns a handler instead of showing the toast, so it can be called while the actions are being
 * defined.
 */
const say = (text: string) => () => showSuccessToast(text);
const actions: SwipeAction[] = [
  { label: '清空', icon: RoundCleaningServices, color: '#64748b', onTap: say('已清空') },
  { label: '置顶', icon: RoundPushPin, color: 'var(--color-accent)', onTap: say('已置顶') },
  { label: '删除', icon: RoundDelete, color: '#f43f5e', onTap: say('已删除') },
];

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Scrolls sideways inside a list that scrolls vertically. The negative margin cancels the list's
 * side padding, so cards run to the screen edge, and the carousel's own padding restores the
 * inset.
 */
const Carousel = () => (
  <div
    data-testid="carousel"
    className="no-scrollbar -mx-16 flex snap-x snap-mandatory gap-12 overflow-x-auto px-16"
  >
    {[1, 2, 3].map((card) => (
      <div key={card} className="h-96 w-300 shrink-0 snap-center rounded-16 bg-accent-tint p-14 text-15">
        推荐 {card}
      </div>
    ))}
  </div>
);

function Tiles() {
  // The texts are also the keys, so they must stay distinct. The grid hands back the complete new
  // order, which replaces the state directly.
  const [tiles, setTiles] = useState(['一', '二', '三', '四', '五']);
  return (
    <ReorderableTileGrid
      items={tiles}
      keyOf={(tile) => tile}
      reorderEnabled
      onReorder={setTiles}
      itemBuilder={(tile) => (
        <Tappable
          data-testid="tile"
          onTap={say(tile)}
          className="size-full rounded-12 bg-accent text-19 text-on-accent"
        >
          {tile}
        </Tappable>
      )}
      trailingTile={
        <div className="flex size-full items-center justify-center rounded-12 bg-surface">＋</div>
      }
    />
  );
}

function LongList() {
  const [refreshes, setRefreshes] = useState(0);
  const [opened, setOpened] = useState('');
  const refresh = async () => {
    await wait(800);
    // Uses the updater form because 800 ms have passed since the call, and the count captured then
    // may be out of date.
    setRefreshes((count) => count + 1);
  };
  // The line with the counters is sticky, so the number of refreshes and the last opened name can
  // still be read far down the list. A single group surrounds the list, and thereby the swipe rows
  // in it.
  return (
    <SwipeActionGroup>
      <PullToRefreshList
        data-testid="long-list"
        rows={people}
        onRefresh={refresh}
        className="px-16 pb-24"
        gap={8}
        row={({ name, note }) => (
          <div className="overflow-hidden rounded-16">
            <SwipeActionRow actions={actions} extentRatio={0.62}>
              <Tappable
                data-testid="row"
                className="block w-full p-14 text-start"
                onTap={() => setOpened(name)}
              >
                <b className="block text-14">{name}</b>
                <span className="block truncate text-12 text-secondary">{note}</span>
              </Tappable>
            </SwipeActionRow>
          </div>
        )}
      >
        <Carousel />
        <p className="sticky top-0 z-10 -mx-16 bg-page-background px-16 py-12 text-12 text-secondary">
          刷新 <output data-testid="refreshes">{refreshes}</output> 次，打开{' '}
          <output data-testid="opened">{opened}</output>
        </p>
        <div className="pb-12">
          <Tiles />
        </div>
      </PullToRefreshList>
    </SwipeActionGroup>
  );
}

/**
 * The failure is a fixed prop, so a refresh waits 900 ms and ends in the same message.
 */
const Failing = () => (
  <PullToRefreshList rows={[]} failure="网络不稳定" onRefresh={() => wait(900)} row={() => null} />
);

/**
 * Pairs the custom header with the tallPull settings and shows the empty view in place of rows.
 */
const Empty = () => (
  <PullToRefreshList
    rows={[]}
    onRefresh={() => wait(900)}
    row={() => null}
    empty={<EmptyStateView icon={RoundInbox} title="还没有订单" description="找一位合拍的大神，开一局试试" />}
    header={(mode) => <PullRefreshHeader mode={mode} />}
    {...tallPull}
  />
);

const Loading = () => <PullToRefreshList rows={[]} isLoading loadingText="正在加载订单" row={() => null} />;

/** Five pages of ten rows. The third page fails once. */
function Paged() {
  const list = useScreen((scope) => {
    // Remembers which page has already failed. It lives inside the factory, so a newly built list
    // fails once again.
    const tries = new Set<number>();
    const fetchPage = async (pageNum: number) => {
      await wait(200);
      if (pageNum === 3 && !tries.has(3)) {
        // Recorded before the throw; otherwise the retry would fail in the same way and pages four
        // and five could not be reached.
        tries.add(3);
        throw new Error('网络断开');
      }
      // Pages count from 1: page 1 is slice(0, 10) and page 5 is slice(40, 50). The total of 50
      // ends the list there, although people holds many more.
      return { rows: people.slice(pageNum * 10 - 10, pageNum * 10), total: 50 };
    };
    const rows = new PagedList(scope, fetchPage, (person) => person.id);
    // Starts the first load; the list is returned without waiting for it.
    rows.refresh();
    return rows;
  });
  return (
    <PullToRefreshList
      data-testid="paged-list"
      list={list}
      endText="没有更多了"
      className="p-16"
      rowsClassName="overflow-hidden rounded-16 bg-surface"
      row={({ name }) => (
        <p data-testid="row" className="p-14 text-14">
          {name}
        </p>
      )}
    />
  );
}

/**
 * The keys are the labels on screen and, through keyof, the permitted values of kind, so a new
 * entry needs no other change.
 */
const kinds = { 长列表: LongList, 分页: Paged, 空: Empty, 失败: Failing, 等待: Loading };

export default function Lists() {
  const [kind, setKind] = useState<keyof typeof kinds>('长列表');
  // The capital letter makes JSX treat it as a component and not as a tag. Another kind is another
  // component type, so React unmounts the old list: its scroll position, refresh count and loaded
  // pages are gone on return.
  const List = kinds[kind];
  return (
    <div className="absolute inset-0 flex flex-col">
      <div className="flex gap-8 px-16 pb-8">
        {(Object.keys(kinds) as (keyof typeof kinds)[]).map((name) => (
          <Tappable key={name} className="text-13 text-accent" onTap={() => setKind(name)}>
            {name}
          </Tappable>
        ))}
      </div>
      <div className="min-h-0 grow">
        <List />
      </div>
    </div>
  );
}
