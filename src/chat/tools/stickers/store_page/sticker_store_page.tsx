import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { openDefaultEmojiSheet } from './pack_sheet';
import { StickerStoreScreen, type StoreTab } from './sticker_store_screen';
import { DefaultEmojiRow, StorePackRow } from './store_rows';

/** The sticker packs in the user's chats, and all that can be had. */
export const StickerStorePage: PageView<{ packId?: string }> = observer(({ packId }) => {
  const screen = useScreen((scope) => new StickerStoreScreen(scope, packId));
  const isMine = screen.tab === 'mine';
  return (
    <PageFrame title="表情" className="flex flex-col">
      <StickerTabSwitch selected={screen.tab} onSelect={screen.select} />
      <div key={screen.tab} className="min-h-0 grow animate-appear">
        <PullToRefreshList
          className="px-16 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]"
          gap={10}
          rows={screen.packs}
          onRefresh={screen.refresh}
          isLoading={screen.isLoading}
          loadingText="加载表情"
          failure={screen.failure}
          empty={!isMine && <p className="text-13 text-secondary">暂时没有可发现的表情包</p>}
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

const tabs: { id: StoreTab; label: string }[] = [
  { id: 'discover', label: '发现' },
  { id: 'mine', label: '我的' },
];

interface StickerTabSwitchProps {
  selected: StoreTab;
  onSelect: (tab: StoreTab) => void;
}

const StickerTabSwitch = ({ selected, onSelect }: StickerTabSwitchProps) => (
  <div className="mx-16 mt-2 flex shrink-0 rounded-16 bg-accent-tint p-4">
    {tabs.map(({ id, label }) => (
      <Tappable
        key={id}
        aria-pressed={id === selected}
        quiet={id === selected}
        onTap={() => onSelect(id)}
        className={`tap min-h-36 min-w-0 flex-1 rounded-12 text-12 transition-colors ${
          id === selected
            ? 'bg-accent font-bold text-on-accent shadow-[0_5px_14px] shadow-brand/25'
            : 'font-medium text-secondary'
        }`}
      >
        {label}
      </Tappable>
    ))}
  </div>
);
