import type { CSSProperties, ReactNode } from 'react';
import { formatDate } from '@/core/values/times';
import type { ListDisplayConfig } from '@/home/list_display';
import { StarRating } from '@/ui_kit/basics/star_rating';
import { ServiceTypeIcon } from '@/ui_kit/chips/service_kinds';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { GoldBeanAmount } from '@/ui_kit/money';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import type { Icon } from '@/ui_kit/theme/icon';
import CheckIcon from '~icons/ic/round-check';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { ProviderShop } from '../center/provider_record';
import { isCoaching, type ProviderReview, type PublicPackage } from './records';

/** A cover that comes with the app. */
export interface CoverPreset {
  key: string;
  label: string;
  /** What the backend calls the picture; the default cover is no file there. */
  pictureId?: string;
}

/** In the order in which a master chooses among them. */
export const coverPresets: readonly CoverPreset[] = [
  { key: 'default', label: '默认' },
  { key: 'neon', label: '霓虹', pictureId: '2064607111729684481' },
  { key: 'sakura', label: '樱庭', pictureId: '2064607142125805570' },
  { key: 'arena', label: '赛场', pictureId: '2064607143199547393' },
  { key: 'starrail', label: '星轨', pictureId: '2064607143388291074' },
  { key: 'cyber', label: '电路', pictureId: '2064607143606394882' },
  { key: 'snow', label: '雪峰', pictureId: '2064607144009048066' },
  { key: 'ocean', label: '深海', pictureId: '2064607144537530370' },
  { key: 'rain', label: '夜雨', pictureId: '2064607145267339265' },
  { key: 'pixel', label: '像素', pictureId: '2064607146122977281' },
  { key: 'gold', label: '金殿', pictureId: '2064607146458521602' },
];

export const coverPresetAddress = ({ key }: CoverPreset) => `/assets/provider_covers/${key}.svg`;

export type ProviderCover = Pick<ProviderShop, 'coverAssetId' | 'coverOssId' | 'coverUrl'>;

/** The preset that a master's cover shows; none when it is a picture of his own. */
export function presetOfCover(cover: ProviderCover | undefined): CoverPreset | undefined {
  const key = cover?.coverAssetId.trim();
  const chosen = coverPresets.find((preset) => preset.key === key && key !== 'default');
  if (chosen) return chosen;
  if (cover?.coverUrl.trim()) return undefined;
  const { coverOssId } = cover ?? {};
  return coverPresets.find(({ pictureId }) => pictureId && pictureId === coverOssId) ?? coverPresets[0];
}

interface ProviderCoverProps {
  cover: ProviderCover | undefined;
  /** Stands there until the master's own picture is drawn. */
  placeholder?: ReactNode;
  fit?: 'cover' | 'contain';
  className?: string;
}

/** A master's cover: one of the app's, or the picture he uploaded. */
export function ProviderCoverView({ cover, placeholder, fit = 'cover', className = '' }: ProviderCoverProps) {
  const preset = presetOfCover(cover);
  if (preset) {
    return (
      <img
        src={coverPresetAddress(preset)}
        alt=""
        draggable={false}
        className={`block ${fit === 'cover' ? 'object-cover' : 'object-contain'} ${className}`}
      />
    );
  }
  const url = cover?.coverUrl.trim();
  return (
    <NetworkImageView
      url={url}
      namespace="public_provider_cover"
      cacheKey={cover?.coverOssId || url}
      placeholder={placeholder}
      fit={fit}
      className={className}
    />
  );
}

/** Marks a cover whose picture the platform has compared with the master. */
export const VerifiedCover = ({
  verified,
  className = '',
  children,
}: {
  verified: boolean | undefined;
  /** Size and corners of the cover inside. */
  className?: string;
  children: ReactNode;
}) => (
  <div className={`relative shrink-0 overflow-hidden ${className}`}>
    {children}
    {verified && (
      <span className="absolute top-0 left-0 flex items-center gap-2 rounded-br-10 bg-brand px-8 py-4 text-[0.5625rem] leading-none font-semibold text-white">
        <CheckIcon className="size-9" />
        头像本人
      </span>
    )}
  </div>
);

const figureLabels: Record<keyof ListDisplayConfig, string> = {
  certifiedCount: '认证大神',
  averageRating: '当前评分',
  completedCount: '当前成交',
  completionRate: '完单率',
};

/** The platform's figures above the list of masters. */
export const PlatformStatsStrip = ({ figures }: { figures: ListDisplayConfig }) => (
  <dl className="flex">
    {(Object.keys(figureLabels) as (keyof ListDisplayConfig)[]).map((figure) => (
      <div key={figure} className="flex min-w-0 flex-1 flex-col-reverse items-center gap-2">
        <dt className="text-10 text-secondary">{figureLabels[figure]}</dt>
        <dd className="max-w-full truncate text-15 font-black text-brand">{figures[figure]}</dd>
      </div>
    ))}
  </dl>
);

interface SectionCardProps {
  title: string;
  icon: Icon;
  children: ReactNode;
}

/** A titled part of a master's page. */
export const MasterSectionCard = ({ title, icon: Drawing, children }: SectionCardProps) => (
  <section>
    <h2 className="mb-12 flex items-center gap-6 text-16 font-extrabold">
      <Drawing className="size-16 shrink-0 text-accent" />
      {title}
    </h2>
    <div className="rounded-16 bg-surface p-14 shadow-card">{children}</div>
  </section>
);

/** A service that a master sells. */
export function PackageCard({ offer, onTap }: { offer: PublicPackage; onTap: () => void }) {
  const [serviceType, color] = isCoaching(offer)
    ? ['COACHING', 'var(--color-coaching)']
    : ['COMPANION', 'var(--color-companion)'];
  return (
    <button
      type="button"
      onClick={withOperationHaptic(onTap)}
      style={{ '--service': color } as CSSProperties}
      className="relative flex min-h-72 w-full items-center gap-10 overflow-hidden rounded-14 border py-12 ps-18 pe-10 text-start transition-opacity active:opacity-60"
    >
      <span className="absolute inset-y-0 start-0 w-6 bg-[linear-gradient(90deg,var(--service),color-mix(in_srgb,var(--service)_72%,#0000))]" />
      <ServiceTypeIcon serviceType={serviceType} size={24} />
      <span className="min-w-0 flex-1 text-14 font-bold wrap-anywhere">{offer.packageName}</span>
      <GoldBeanAmount
        amount={offer.price}
        iconSize={19}
        className="shrink-0 bg-[linear-gradient(90deg,var(--service),var(--color-accent))] bg-clip-text text-[1.125rem] leading-[1.3] font-black text-transparent"
      />
      <ChevronIcon className="-ms-6 size-18 shrink-0 text-tertiary" />
    </button>
  );
}

/** What a buyer thought of a master. */
export function ReviewCard({ review }: { review: ProviderReview }) {
  const { reviewerAvatarUrl, rating, content, reviewTime } = review;
  const name = review.reviewerName || '用户';
  return (
    <article className="py-13">
      <div className="flex items-center gap-10">
        <NetworkImageView
          url={reviewerAvatarUrl}
          namespace="public_provider_review_avatar"
          placeholder={
            <span
              aria-hidden="true"
              className="flex size-full items-center justify-center bg-accent-tint text-13 font-extrabold text-accent"
            >
              {firstLetter(name, '用')}
            </span>
          }
          className="size-34 rounded-full"
        />
        <div className="min-w-0 flex-1">
          <p className="truncate text-13 font-bold">{name}</p>
          {reviewTime && <p className="text-10 text-secondary tabular-nums">{formatDate(reviewTime)}</p>}
        </div>
        <StarRating rating={rating} starSize={13} />
      </div>
      {content && <p className="mt-9 text-13 wrap-anywhere">{content}</p>}
    </article>
  );
}
