import { Virtualizer } from 'virtua';
import { Tappable } from '@/ui_kit/basics/tappable';
import EmojiIcon from '~icons/ic/outline-emoji-emotions';
import FavoriteIcon from '~icons/ic/round-favorite-border';
import { StickerPackImage } from '../stickers/sticker_images';
import type { StickerPack } from '../stickers/sticker_pack';

/** The first tabs, as many as fit on a phone, are always rendered. The others are rendered when scrolled into view. */
const MOUNTED_TABS = [0, 1, 2, 3, 4, 5, 6];
const TAB_WIDTH = 60;

interface EmojiPanelTabBarProps {
  packs: readonly StickerPack[];
  selected: string;
  onSelect: (tab: string) => void;
}

export function EmojiPanelTabBar({ packs, selected, onSelect }: EmojiPanelTabBarProps) {
  const tabs = [
    { id: 'emoji', label: '默认', picture: <EmojiIcon className="size-26" /> },
    { id: 'favorite', label: '我的收藏', picture: <FavoriteIcon className="size-26" /> },
    ...packs.map((pack) => ({
      id: pack.id,
      label: pack.title,
      picture: <StickerPackImage pack={pack} className="size-30 rounded-6" />,
    })),
  ];
  return (
    <div className="no-scrollbar h-48 shrink-0 overflow-x-auto overscroll-contain py-5">
      <Virtualizer
        horizontal
        data={tabs}
        itemSize={TAB_WIDTH}
        keepMounted={MOUNTED_TABS.filter((index) => index < tabs.length)}
      >
        {({ id, label, picture }) => (
          <Tappable
            key={id}
            label={label}
            aria-pressed={id === selected}
            onTap={() => onSelect(id)}
            className={`mr-4 flex h-38 w-56 items-center justify-center rounded-12 ${
              id === selected ? 'bg-accent-tint text-accent' : 'text-secondary'
            }`}
          >
            {picture}
          </Tappable>
        )}
      </Virtualizer>
    </div>
  );
}
