/*
 * Renders what a provider's page says about the person in three independent parts: identity,
 * figures and skills. Each part gets the same detail record, keeps no state and derives its
 * content while rendering. Optional data such as the announcement, the rank, the tags or the skill
 * pictures leaves out its whole block when missing. Skill pictures open in the gallery at the
 * position that was tapped.
 */
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { findCatalogueGame, type GameCategory } from '@/games/game_catalogue';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { CountUpText } from '@/ui_kit/motion/count_up_text';
import type { Icon } from '@/ui_kit/theme/icon';
import { openGallery } from '@/ui_kit/viewers';
import { pictureItem } from '@/ui_kit/viewers/picture_item';
import CheckedIcon from '~icons/ic/round-fact-check';
import FemaleIcon from '~icons/ic/round-female';
import LockIcon from '~icons/ic/round-lock';
import MaleIcon from '~icons/ic/round-male';
import TraceIcon from '~icons/ic/round-travel-explore';
import ShieldIcon from '~icons/ic/round-verified-user';
import { ProviderTag, tagColorAt } from '../provider_tag';
import {
  acceptStatusLook,
  gameRankLabel,
  type PublicProviderDetail,
  primaryRankCredential,
} from '../public_provider';
import { PROVIDER_MEDIA } from './page_cover';
import { PicturePlaceholder } from './picture_placeholder';
import { formatResponseTime } from './response_time';

interface DetailProps {
  detail: PublicProviderDetail;
}

export const ProviderIdentity = observer(({ detail }: DetailProps) => {
  const { shop, displayName, avatarUrl } = detail;
  // Undefined for a game that the catalogue does not know; the rank line is then left out, because
  // its label needs both the game and the credential.
  const game = findCatalogueGame(detail.primaryGameId);
  const rank = primaryRankCredential(detail);
  // Tags and `tagColors` are matched by position, so both lists must keep the same order. A tag's
  // text is also its React key, so it should occur once per shop.
  return (
    <div className="flex flex-col items-start gap-10">
      {shop?.announcement && (
        <p className="w-full rounded-12 bg-accent-tint px-12 py-8 text-12 leading-[1.4] wrap-anywhere">
          {shop.announcement}
        </p>
      )}
      <div className="flex max-w-full items-center gap-12">
        <NetworkImageView
          url={avatarUrl}
          namespace="avatar"
          cacheKey={detail.userId}
          scope="account"
          placeholder={
            <span className="flex size-full items-center justify-center bg-accent-tint text-[1.25rem] font-bold text-accent">
              {firstLetter(displayName, '神')}
            </span>
          }
          className="size-44 rounded-14"
        />
        <div className="flex min-w-0 items-center gap-8">
          <h1 className="line-clamp-2 min-w-0 text-22 font-black wrap-anywhere">{displayName}</h1>
          <GenderMark gender={detail.gender} />
          <StatusChip status={detail.acceptStatus} />
        </div>
      </div>
      {game && rank && <GameRank game={game} label={gameRankLabel(game, rank)} />}
      {shop && shop.tags.length > 0 && (
        <ul className="flex max-w-full flex-wrap gap-6">
          {shop.tags.map((tag, place) => (
            <ProviderTag
              key={tag}
              color={tagColorAt(shop.tagColors, place)}
              className="px-8 py-2 text-10 font-semibold"
            >
              <span className="truncate">{tag}</span>
            </ProviderTag>
          ))}
        </ul>
      )}
    </div>
  );
});

/**
 * The mark has no visible text, so the role and label carry its meaning for screen readers.
 */
function GenderMark({ gender }: Pick<PublicProviderDetail, 'gender'>) {
  // Only 'unknown' hides the mark. Whatever is neither that nor 'male' is drawn as female, so a
  // further gender value would need its own case.
  if (gender === 'unknown') return null;
  const isMale = gender === 'male';
  // The capital letter matters: JSX takes a lowercase tag for an HTML element instead of a
  // component variable.
  const Drawing = isMale ? MaleIcon : FemaleIcon;
  return (
    <span
      role="img"
      aria-label={isMale ? '男' : '女'}
      className={`flex size-20 shrink-0 items-center justify-center rounded-full text-white ${isMale ? 'bg-info' : 'bg-[#f472b6]'}`}
    >
      <Drawing className="size-13" />
    </span>
  );
}

/**
 * The text, colour and icon come from one table, which needs an entry for each status, or the
 * destructuring throws. The colour is an inline style because it is known only at run time, while
 * Tailwind generates classes from literal names in the source.
 */
function StatusChip({ status }: { status: PublicProviderDetail['acceptStatus'] }) {
  const { text, color, icon: Drawing } = acceptStatusLook[status];
  return (
    <span
      className="flex min-h-20 shrink-0 items-center gap-4 rounded-full px-8 text-11 font-bold text-white"
      style={{ background: color }}
    >
      <Drawing className="size-12" />
      {text}
    </span>
  );
}

/**
 * The label slides under the icon's edge with a negative margin, and its larger start padding
 * keeps the text clear of it. The clip path slants the right edge by 5 pixels. The game's colour
 * goes in as the custom property `--tone`, which the gradient classes read; the cast is needed
 * because `CSSProperties` does not list custom properties.
 */
const GameRank = ({ game, label }: { game: GameCategory; label: string }) => (
  <span className="flex max-w-full items-center">
    <GameIcon game={game} size={22} radius={7} />
    <span
      className="-ms-6 flex min-h-22 min-w-0 items-center rounded-r-6 bg-linear-to-r from-(--tone)/22 to-(--tone)/8 ps-14 pe-10 text-11 font-bold text-tone [clip-path:polygon(0_0,100%_0,calc(100%-5px)_100%,0_100%)]"
      style={{ '--tone': game.themeColor } as CSSProperties}
    >
      <span className="truncate">{label}</span>
    </span>
  </span>
);

/**
 * The same for each provider: nothing in the detail record changes these entries. The labels serve
 * as keys, so they must differ.
 */
const assurances: { label: string; icon: Icon; color: string }[] = [
  { label: '官方考核', icon: CheckedIcon, color: '#38bdf8' },
  { label: '订单保障', icon: ShieldIcon, color: '#22c55e' },
  { label: '全程可查', icon: TraceIcon, color: '#a78bfa' },
  { label: '隐私保护', icon: LockIcon, color: '#f472b6' },
];

/** The counting starts after the card's animation. */
const COUNT_DELAY = 240;

/**
 * Keeps decimals out of counts and percentages, whatever fraction comes in: 97.6 becomes "98".
 */
const whole = (value: number) => String(Math.round(value));

/** The verified facts and the statistics of a provider. */
export const ProviderFigures = ({ detail }: DetailProps) => (
  <div className="rounded-16 bg-surface px-14 pt-10 pb-10 shadow-card">
    <ul className="-mx-6 flex">
      {assurances.map(({ label, icon, color }) => (
        <li key={label} className="flex min-w-0 flex-1 flex-col items-center gap-4 text-10 text-secondary">
          <IconTile icon={icon} color={color} size={30} />
          {label}
        </li>
      ))}
    </ul>
    <hr className="my-8" />
    <dl className="-mx-6 flex">
      <Figure label="成交单">
        <CountUpText delay={COUNT_DELAY} value={detail.completedOrderCount} format={whole} />
      </Figure>
      <Figure label="响应">{formatResponseTime(detail.averageResponseSeconds)}</Figure>
      <Figure label="评分">
        <CountUpText delay={COUNT_DELAY} value={detail.averageRating} format={(value) => value.toFixed(1)} />
      </Figure>
      <Figure label="好评率">
        <CountUpText delay={COUNT_DELAY} value={detail.positiveRate} format={(value) => `${whole(value)}%`} />
      </Figure>
    </dl>
  </div>
);

/**
 * In the markup the term precedes its value, as a `dl` expects, and the reversed column puts the
 * value on top. Digits of equal width keep a counting number from jittering.
 */
const Figure = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex min-w-0 flex-1 flex-col-reverse items-center">
    <dt className="text-10 text-secondary">{label}</dt>
    <dd className="max-w-full truncate text-[1.0625rem] leading-[1.35] font-black tabular-nums">
      {children}
    </dd>
  </div>
);

/** The description and pictures of a provider's skills. */
export function ProviderSkills({ detail: { skillText, skillImageUrls } }: DetailProps) {
  // Built from the whole list, so a tap on one picture lets the buyer browse them all. The title
  // counts from one, so place 0 is "技能图片 1", and it doubles as the label of the tap area.
  const items = skillImageUrls.map((url, place) =>
    pictureItem(`技能图片 ${place + 1}`, { url, namespace: PROVIDER_MEDIA }),
  );
  // `items` has one entry per URL in the same order, which is what makes `items[place]!` hold.
  // Keys are positions, so a repeated URL causes no clash. The description keeps the line breaks
  // of its author through `whitespace-pre-line`.
  return (
    <div className="flex flex-col gap-12">
      {skillText && (
        <p className="text-14 whitespace-pre-line wrap-anywhere">
          <FoldedText text={skillText} />
        </p>
      )}
      {skillImageUrls.length > 0 && (
        <div className="no-scrollbar -mx-14 flex gap-8 overflow-x-auto px-14">
          {skillImageUrls.map((url, place) => (
            <Tappable
              key={place}
              label={items[place]!.title}
              onTap={() => openGallery(items, place)}
              className="shrink-0"
            >
              <NetworkImageView
                url={url}
                namespace={PROVIDER_MEDIA}
                placeholder={<PicturePlaceholder />}
                className="size-108 rounded-12"
              />
            </Tappable>
          ))}
        </div>
      )}
    </div>
  );
}
