import { formatDate } from '@/core/values/times';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { StarRating } from '@/ui_kit/basics/star_rating';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { ProviderReview } from './public_provider';

/** A buyer's review of a provider. */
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
      {content && (
        <p className="mt-9 text-13 wrap-anywhere">
          <FoldedText text={content} />
        </p>
      )}
    </article>
  );
}
