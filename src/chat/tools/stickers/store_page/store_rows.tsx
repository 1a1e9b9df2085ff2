import type { ReactNode } from 'react';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import { emojiCodes, emojiPicture } from '@/ui_kit/inputs/emoji_set';
import { StickerPackImage } from '../sticker_images';
import { packPriceLabel, type StickerPack } from '../sticker_pack';

export const SystemTag = () => <TonePill label="系统" tone="var(--color-accent)" />;

interface StoreRowProps {
  preview: ReactNode;
  title: string;
  subtitle: string;
  caption: string;
  trailing: ReactNode;
  onTap: () => void;
}

/** The row opens the pack. Its button is a separate target next to it. */
const StoreRow = ({ preview, title, subtitle, caption, trailing, onTap }: StoreRowProps) => (
  <div className="flex items-center gap-12 rounded-16 bg-surface p-14 shadow-card">
    <Tappable onTap={onTap} className="flex min-w-0 grow items-center gap-12 text-left">
      <span className="size-72 shrink-0 overflow-hidden rounded-14 bg-page-background">{preview}</span>
      <span className="min-w-0">
        <span className="block truncate text-14 font-bold">{title}</span>
        <span className="mt-2 block truncate text-12 text-secondary">{subtitle}</span>
        <span className="mt-2 block truncate text-11 text-tertiary">{caption}</span>
      </span>
    </Tappable>
    {trailing}
  </div>
);

export const DefaultEmojiRow = ({ onTap }: { onTap: () => void }) => (
  <StoreRow
    preview={
      <span className="grid size-full grid-cols-2 place-items-center p-6">
        {emojiCodes.slice(0, 4).map((code) => (
          <img key={code} src={emojiPicture(code)} alt="" className="size-24" />
        ))}
      </span>
    }
    title="默认表情"
    subtitle="系统内置经典表情"
    caption={`${emojiCodes.length} 个表情`}
    trailing={<SystemTag />}
    onTap={onTap}
  />
);

interface StorePackRowProps {
  pack: StickerPack;
  /** In the list of the user's own packs, where a pack can only be removed. */
  isMine: boolean;
  isBusy: boolean;
  onOpen: () => void;
  onChange: () => void;
}

export function StorePackRow({ pack, isMine, isBusy, onOpen, onChange }: StorePackRowProps) {
  const isAdded = !isMine && pack.isOnPanel;
  return (
    <StoreRow
      preview={<StickerPackImage pack={pack} className="size-full" />}
      title={pack.title}
      subtitle={isMine ? '已添加到聊天表情面板' : packPriceLabel(pack)}
      caption={pack.isOwned ? '已拥有' : '表情包'}
      onTap={onOpen}
      trailing={
        isAdded && !isBusy ? (
          <span className="min-w-70 text-center text-11 font-bold text-accent">已添加</span>
        ) : (
          <PillButton
            label={isMine ? '移除' : labelOf(pack)}
            primary={!isMine}
            danger={isMine}
            busy={isBusy}
            onTap={onChange}
          />
        )
      }
    />
  );
}

function labelOf({ isOwned, price }: StickerPack) {
  if (isOwned) return '添加';
  return price > 0 ? '购买' : '免费';
}
