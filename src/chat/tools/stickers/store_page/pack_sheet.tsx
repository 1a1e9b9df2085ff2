import { type ReactNode, useState } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { emojiCodes, emojiLabel, emojiPicture } from '@/ui_kit/inputs/emoji_set';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import PlayIcon from '~icons/ic/round-play-arrow';
import { StickerImage, StillSticker } from '../sticker_images';
import { packPriceLabel, type StickerAsset, type StickerPack } from '../sticker_pack';
import { SystemTag } from './store_rows';

/** Shows the stickers of a pack. Resolves with true if the user taps the button to add, remove or buy it. */
export const openPackSheet = (pack: StickerPack, stickers: readonly StickerAsset[]) =>
  showContentSheet<boolean>({
    title: pack.title,
    subtitle: `${stickers.length} 个贴纸`,
    heightFactor: 0.76,
    scrollable: false,
    body: (close) => (
      <>
        <PackStickerGrid stickers={stickers} />
        <div className="pt-12">
          <PrimaryActionButton
            label={actionLabel(pack)}
            primary={!pack.isOnPanel}
            onPressed={() => close(true)}
          />
        </div>
      </>
    ),
  });

function actionLabel(pack: StickerPack) {
  if (pack.isOnPanel) return '从聊天表情移除';
  return pack.isOwned || pack.price <= 0 ? '添加到聊天' : `${packPriceLabel(pack)} 购买并添加`;
}

export const openDefaultEmojiSheet = () =>
  showContentSheet({
    title: '默认表情',
    subtitle: `${emojiCodes.length} 个系统表情`,
    heightFactor: 0.76,
    actions: <SystemTag />,
    body: () => (
      <div className="grid grid-cols-4 gap-8">
        {emojiCodes.map((code) => (
          <Cell key={code} name={emojiLabel(code)}>
            <img src={emojiPicture(code)} alt="" loading="lazy" className="size-44" />
          </Cell>
        ))}
      </div>
    ),
  });

/** Plays one animated sticker at a time, on tap. */
function PackStickerGrid({ stickers }: { stickers: readonly StickerAsset[] }) {
  const [playing, setPlaying] = useState<string>();
  return (
    <div className="scroll-y -mx-18 grid min-h-0 grid-cols-4 gap-8 px-18">
      {stickers.map((sticker) => {
        const { id, isAnimated, name, url } = sticker;
        const isPlaying = id === playing;
        const look = {
          alt: '',
          className: 'size-full',
          placeholder: <span className="absolute inset-6 rounded-10 bg-accent-tint" />,
        };
        if (!isAnimated) {
          return (
            <Cell key={id} name={name || '贴纸'}>
              <StickerImage url={url} {...look} />
            </Cell>
          );
        }
        return (
          <Tappable
            key={id}
            aria-pressed={isPlaying}
            onTap={() => setPlaying(isPlaying ? undefined : id)}
            className="block min-w-0"
          >
            <Cell name={name || '贴纸'}>
              {isPlaying ? (
                <StickerImage url={url} {...look} />
              ) : (
                <StillSticker sticker={sticker} {...look} />
              )}
              {!isPlaying && (
                <span className="absolute right-2 bottom-2 flex size-20 items-center justify-center rounded-full bg-black/42 text-white">
                  <PlayIcon className="size-14" />
                </span>
              )}
            </Cell>
          </Tappable>
        );
      })}
    </div>
  );
}

const Cell = ({ name, children }: { name: string; children: ReactNode }) => (
  <span className="flex min-w-0 flex-col items-center gap-4 pb-6 text-center">
    <span className="relative flex aspect-square w-full items-center justify-center">{children}</span>
    <span className="line-clamp-2 text-11 text-secondary">{name}</span>
  </span>
);
