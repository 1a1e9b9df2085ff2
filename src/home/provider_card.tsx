import type { CSSProperties } from 'react';
import type { GameCategory } from '@/games/game_catalogue';
import { serviceTypeGradient, serviceTypeShortLabel, serviceTypes } from '@/games/service_types';
import { ProviderCoverView, VerifiedCover } from '@/provider/public/provider_cover';
import {
  acceptStatusLook,
  gameRankLabel,
  type PublicProviderDetail,
  primaryRankCredential,
  selectDisplayBadges,
} from '@/provider/public/public_provider';
import { StarRating } from '@/ui_kit/basics/star_rating';
import { Tappable } from '@/ui_kit/basics/tappable';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { GameIcon } from '@/ui_kit/media/game_icon';
import BoltIcon from '~icons/ic/round-bolt';
import FemaleIcon from '~icons/ic/round-female';
import HeadsetIcon from '~icons/ic/round-headset-mic';
import MaleIcon from '~icons/ic/round-male';

interface ProviderCardProps {
  provider: PublicProviderDetail;
  /** The games to show, in the provider's order. */
  games: readonly GameCategory[];
  isFirst: boolean;
  isLast: boolean;
  onTap: () => void;
}

export const ProviderCard = ({ provider, games, isFirst, isLast, onTap }: ProviderCardProps) => {
  const { publicUserId, displayName, shop, skillText } = provider;
  const badges = selectDisplayBadges(provider.badges);
  return (
    <>
      <Tappable
        data-testid={`provider-card-${publicUserId}`}
        onTap={onTap}
        className={`flex w-full gap-12 px-16 pb-12 text-start ${isFirst ? '' : 'pt-12'}`}
      >
        <VerifiedCover verified={shop?.coverAvatarVerified} className="h-112 w-104 rounded-14">
          <ProviderCoverView
            cover={shop}
            className="size-full"
            placeholder={
              <span className="flex size-full items-center justify-center bg-accent-tint text-[1.5rem] font-extrabold text-accent">
                {firstLetter(displayName, '神')}
              </span>
            }
          />
        </VerifiedCover>
        <span className="@container flex min-h-112 min-w-0 grow flex-col justify-between gap-4">
          <NameLine provider={provider} />
          <GameLine provider={provider} games={games} />
          {badges.length > 0 && (
            <span className="flex flex-wrap gap-6">
              {badges.map(({ badgeCode, badgeName }) => (
                <span
                  key={badgeCode}
                  className="max-w-full truncate rounded-4 bg-accent px-8 py-3 text-10 leading-[1.2] font-bold text-on-accent"
                >
                  {badgeName}
                </span>
              ))}
            </span>
          )}
          {skillText && <span className="line-clamp-2 text-11 text-secondary">{skillText}</span>}
          <FiguresLine provider={provider} />
        </span>
      </Tappable>
      {!isLast && <hr data-testid={`provider-card-divider-${publicUserId}`} className="ms-132" />}
    </>
  );
};

function NameLine({ provider: { displayName, gender, acceptStatus } }: { provider: PublicProviderDetail }) {
  const { text, color, icon: StatusIcon } = acceptStatusLook[acceptStatus];
  return (
    <span className="flex items-center">
      <span className="line-clamp-2 min-w-0 text-15 leading-[1.3] font-extrabold break-words">
        {displayName}
      </span>
      {gender === 'male' && <MaleIcon aria-label="男" className="ms-6 size-13 shrink-0 text-info" />}
      {gender === 'female' && <FemaleIcon aria-label="女" className="ms-6 size-13 shrink-0 text-[#f472b6]" />}
      <span
        className="ms-8 flex shrink-0 items-center gap-2 text-11 font-bold text-tone"
        style={{ '--tone': color } as CSSProperties}
      >
        <StatusIcon className="size-12 text-(--tone)" />
        {text}
      </span>
    </span>
  );
}

type ProviderAndGames = Pick<ProviderCardProps, 'provider' | 'games'>;

const GameLine = ({ provider, games }: ProviderAndGames) => (
  <span className="flex items-center gap-2 @max-[13rem]:flex-wrap">
    {games.length < 4 ? (
      games[0] && <GameChip provider={provider} game={games[0]} />
    ) : (
      <span className="flex gap-4 pe-4">
        {games.slice(0, 3).map((game) => (
          <GameIcon key={game.id} game={game} size={22} radius={6} />
        ))}
      </span>
    )}
    <ServiceTags serviceTypes={serviceTypesOf(provider)} />
  </span>
);

const GameChip = ({ provider, game }: { provider: PublicProviderDetail; game: GameCategory }) => (
  <span className="flex min-w-0 items-center">
    <span className="relative">
      <GameIcon game={game} size={22} radius={6} />
    </span>
    <span
      className="-ms-4 flex min-h-22 min-w-0 items-center rounded-r-6 bg-linear-to-r from-(--tone)/20 to-(--tone)/5 ps-12 pe-16 text-10 leading-[1.1] font-bold text-tone"
      style={{ '--tone': game.themeColor } as CSSProperties}
    >
      <span className="line-clamp-2">{gameRankLabel(game, primaryRankCredential(provider))}</span>
    </span>
  </span>
);

/** The service types of all packages, known ones first. */
function serviceTypesOf({ packages }: PublicProviderDetail): string[] {
  const offered = new Set(packages.map(({ serviceType }) => serviceType.trim()).filter(Boolean));
  return [...new Set([...serviceTypes.filter((type) => offered.has(type)), ...offered])];
}

/** Adjacent tags with slanted edges. */
const ServiceTags = ({ serviceTypes }: { serviceTypes: readonly string[] }) => (
  <span className="flex shrink-0">
    {serviceTypes.map((serviceType, place) => {
      const Drawing = serviceType === 'COACHING' ? BoltIcon : HeadsetIcon;
      const [start, end] = [place > 0 ? 4 : 0, place < serviceTypes.length - 1 ? 4 : 0];
      return (
        <span
          key={serviceType}
          className={`flex min-h-20 items-center gap-2 py-2 pe-6 text-11 leading-[1.3] font-black text-white ${start ? '-ms-2 ps-8' : 'rounded-l-6 ps-6'} ${end ? '' : 'rounded-r-6'}`}
          style={{
            backgroundImage: serviceTypeGradient(serviceType),
            clipPath: `polygon(${start}px 0, 100% 0, calc(100% - ${end}px) 100%, 0 100%)`,
          }}
        >
          <Drawing className="size-10" />
          {serviceTypeShortLabel(serviceType, '陪')}
        </span>
      );
    })}
  </span>
);

function FiguresLine({
  provider: { completedOrderCount: count, averageRating },
}: {
  provider: PublicProviderDetail;
}) {
  if (count <= 0 && averageRating === undefined) return null;
  return (
    <span className="flex items-center justify-between leading-[1.3]">
      <span className="flex items-baseline gap-2">
        {count > 0 && (
          <>
            <span className="text-13 leading-[1.3] font-black text-brand-gradient tabular-nums">{count}</span>
            <span className="text-10 leading-[1.3] font-medium text-secondary">单</span>
          </>
        )}
      </span>
      {averageRating !== undefined && (
        <span className="flex items-center gap-4">
          <StarRating rating={averageRating} />
          <span className="text-13 leading-[1.3] font-black text-brand-gradient tabular-nums">
            {averageRating.toFixed(1)}
          </span>
        </span>
      )}
    </span>
  );
}
