import { pages } from '@/app/navigation/pages';
import type { MomentCard } from '@/chat_service/messages/payloads/share_cards';
import { readGameCategory } from '@/games/game_catalogue';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { push } from '@/ui_kit/navigation';
import ImageIcon from '~icons/ic/round-image';
import PlayIcon from '~icons/ic/round-play-arrow';
import { MetaRoom } from './meta_room';

const VIDEO = '2';

/** A shared community post. */
export const MomentCardBubble = ({ card }: { card: MomentCard }) => (
  <Tappable
    data-testid="im-moment-card-bubble"
    onTap={() => push(pages.moment, { momentId: card.momentId })}
    className="block w-(--narrow-width) rounded-10 border bg-surface p-10 pe-14 text-start"
  >
    <span className="flex gap-10">
      {card.coverUrl && <Cover url={card.coverUrl} isVideo={card.mediaKind === VIDEO} />}
      <span className="flex min-w-0 flex-col gap-4 wrap-anywhere">
        {card.authorName && <span className="line-clamp-2 text-13 font-extrabold">{card.authorName}</span>}
        {card.content && (
          <span className="line-clamp-4 text-12 leading-[1.35] text-secondary">{card.content}</span>
        )}
      </span>
    </span>
    <span className="mt-8 flex items-center border-t pt-8 text-11 text-tertiary">
      <span className="flex min-w-0 grow items-center gap-4">
        {(card.gameName || card.gameIconUrl) && <GameIcon game={gameOf(card)} size={13} radius={3} />}
        <span className="line-clamp-2">{card.gameName}社区</span>
        {card.mediaCount > 0 && <span className="ms-4 shrink-0">{mediaText(card)}</span>}
      </span>
      <MetaRoom />
    </span>
  </Tappable>
);

/** A post has at most one video. */
const mediaText = ({ mediaKind, mediaCount }: MomentCard) => {
  if (mediaKind !== VIDEO) return `${mediaCount} 张图`;
  return mediaCount > 1 ? `${mediaCount - 1} 张图 · 1 个视频` : '1 个视频';
};

const gameOf = ({ gameId, gameName, gameIconUrl, gameThemeColor }: MomentCard) =>
  readGameCategory({ id: gameId, gameName, iconUrl: gameIconUrl, themeColor: gameThemeColor });

const Cover = ({ url, isVideo }: { url: string; isVideo: boolean }) => (
  <span className="relative size-68 shrink-0 overflow-hidden rounded-[8px]">
    <NetworkImageView
      url={url}
      namespace="community_media"
      className="size-full"
      placeholder={
        <span className="flex size-full items-center justify-center bg-page-background text-tertiary">
          <ImageIcon className="size-20" />
        </span>
      }
    />
    {isVideo && (
      <span className="absolute inset-0 m-auto flex size-26 items-center justify-center rounded-full bg-black/42 text-white">
        <PlayIcon className="size-16" />
      </span>
    )}
  </span>
);
