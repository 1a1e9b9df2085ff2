import { observer } from 'mobx-react-lite';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { StarRating } from '@/ui_kit/basics/star_rating';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PublicProviderDetail } from '../public_provider';
import { ReviewCard } from '../review_card';
import type { ProviderPageScreen } from './provider_page_screen';

interface ReviewsTabProps {
  screen: ProviderPageScreen;
  detail: PublicProviderDetail;
}

/** The rating summary and the first reviews. */
export const ReviewsTab = observer(({ screen, detail }: ReviewsTabProps) => {
  const { scope, reviews, loadReviews, openReviews } = screen;
  return (
    <div className="flex flex-col gap-10">
      <RatingSummary detail={detail} />
      {scope.isBusy('reviews') ? (
        <div className="flex justify-center py-24">
          <LoadingIndicator />
        </div>
      ) : (
        <>
          {scope.failure('reviews') && <RetryPill onRetry={loadReviews} />}
          {reviews.map((review, place) => (
            <div key={place} className="rounded-14 border px-14">
              <ReviewCard review={review} />
            </div>
          ))}
          <Tappable
            onTap={openReviews}
            className="rounded-12 bg-accent-tint py-11 text-12 font-extrabold text-accent"
          >
            查看全部 {detail.reviewCount} 条评价
          </Tappable>
        </>
      )}
    </div>
  );
});

function RatingSummary({ detail }: { detail: PublicProviderDetail }) {
  const { averageRating, positiveRate, reviewCount } = detail;
  return (
    <div className="flex items-center gap-14 rounded-[13px] bg-page-background px-14 py-12">
      <div className="flex shrink-0 flex-col items-center">
        <span className="text-[1.5rem] leading-[1.25] font-black text-brand-gradient tabular-nums">
          {averageRating?.toFixed(1) ?? '--'}
        </span>
        <StarRating rating={averageRating} starSize={10} />
      </div>
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap justify-between gap-x-8 text-12 text-secondary">
          <span>好评率 {positiveRate === undefined ? '--' : `${Math.round(positiveRate)}%`}</span>
          <span>{reviewCount} 条评价</span>
        </p>
        <div className="mt-8 h-6 overflow-hidden rounded-full bg-accent-tint">
          <div
            className="h-full rounded-full bg-brand-gradient"
            style={{ width: `${Math.min(Math.max(positiveRate ?? 0, 0), 100)}%` }}
          />
        </div>
      </div>
    </div>
  );
}
