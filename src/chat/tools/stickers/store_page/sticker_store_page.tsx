import { observer } from 'mobx-react-lite';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import StickerIcon from '~icons/ic/round-add-reaction';
import { openDefaultEmojiSheet } from './pack_sheet';
import { StickerStoreScreen, type StoreTab } from './sticker_store_screen';
import { DefaultEmojiRow, StorePackRow } from './store_rows';

/** The user's sticker packs, and the store with all packs. */
export const StickerStorePage: PageView<{ packId?: string }> = observer(({ packId }) => {
  const screen = useScreen((scope) => new StickerStoreScreen(scope, packId));
  const isMine = screen.tab === 'mine';
  return (
    <PageFrame title="表情" className="flex flex-col">
      <div className="shrink-0 px-16 pt-8 pb-4">
        <SegmentedTabs items={tabs} selectedValue={screen.tab} onSelected={screen.select} />
      </div>
      <div key={screen.tab} className="min-h-0 grow animate-appear">
        <PullToRefreshList
          className="px-16 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]"
          gap={10}
          rows={screen.packs}
          onRefresh={screen.refresh}
          isLoading={!screen.packs && !screen.failure}
          loadingText="加载表情"
          failure={screen.failure}
          empty={!isMine && <EmptyStateView icon={StickerIcon} title="暂时没有可发现的表情包" />}
          row={(pack) => (
            <StorePackRow
              pack={pack}
              isMine={isMine}
              isBusy={pack.id === screen.busyPackId}
              onOpen={() => screen.open(pack)}
              onChange={() => screen.change(pack)}
            />
          )}
        >
          <p className="py-12 text-12 text-secondary">
            {isMine ? '添加后可在聊天里直接发送' : '点进表情包预览，喜欢的就添加到聊天'}
          </p>
          {isMine && (
            <div className="pb-10">
              <DefaultEmojiRow onTap={openDefaultEmojiSheet} />
            </div>
          )}
        </PullToRefreshList>
      </div>
    </PageFrame>
  );
});

const tabs: { value: StoreTab; label: string }[] = [
  { value: 'discover', label: '发现' },
  { value: 'mine', label: '我的' },
];
