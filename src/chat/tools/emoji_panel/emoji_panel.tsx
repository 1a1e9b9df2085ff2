import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef } from 'react';
import { buildLoadFailureView, EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { useScreen } from '@/ui_kit/screen_model';
import StickerIcon from '~icons/ic/round-add-reaction';
import { EmojiGrid } from './emoji_grid';
import { type EmojiPanelEvents, EmojiPanelScreen } from './emoji_panel_screen';
import { EmojiPanelTabBar } from './emoji_panel_tab_bar';
import { StickerGrid } from './sticker_grid';

/** Emoji for the text, and stickers that are sent with one tap. Fills its container. */
export const EmojiPanel = observer((events: EmojiPanelEvents) => {
  const latest = useRef(events);
  useLayoutEffect(() => {
    latest.current = events;
  });
  const screen = useScreen((scope) => new EmojiPanelScreen(scope, () => latest.current));
  return (
    <div className="flex h-full flex-col">
      <EmojiPanelTabBar packs={screen.packs} selected={screen.tab} onSelect={screen.select} />
      <div key={screen.tab} className="no-scrollbar min-h-0 grow overflow-y-auto overscroll-contain">
        {screen.tab === 'emoji' ? (
          <EmojiGrid recent={screen.recent} onPick={screen.chooseEmoji} />
        ) : (
          <Stickers screen={screen} />
        )}
      </div>
    </div>
  );
});

const Stickers = observer(({ screen }: { screen: EmojiPanelScreen }) => {
  const { tab, stickers, scope } = screen;
  const isFavorite = tab === 'favorite';
  if (stickers?.length) {
    return (
      <StickerGrid
        stickers={stickers}
        onTap={screen.chooseSticker}
        onHold={isFavorite ? screen.removeFavorite : undefined}
      />
    );
  }
  if (!stickers && scope.failure(tab)) {
    return buildLoadFailureView({
      compact: true,
      title: '表情加载失败',
      message: '网络不稳定，稍后再试',
      onRetry: screen.loadStickers,
    });
  }
  if (!stickers) {
    return (
      <div className="flex h-full items-center justify-center">
        <LoadingIndicator />
      </div>
    );
  }
  return isFavorite ? (
    <EmptyStateView compact icon={StickerIcon} title="暂无收藏" description="长按贴纸消息可添加到收藏" />
  ) : (
    <EmptyStateView compact icon={StickerIcon} title="该表情包暂无表情" />
  );
});
