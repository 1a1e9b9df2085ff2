import { observer } from 'mobx-react-lite';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { PagedList, type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import ReviewIcon from '~icons/ic/round-rate-review';
import type { ProviderReview } from './public_provider';
import { fetchProviderReviews } from './public_provider_api';
import { ReviewCard } from './review_card';

/** Reviews have no id, so their content serves as the key. */
const keyOf = ({ reviewerName, rating, content, reviewTime }: ProviderReview) =>
  [reviewTime?.getTime(), reviewerName, rating, content].join('|');

class ReviewListScreen {
  readonly list: PagedList<ProviderReview>;

  constructor(scope: ScreenScope, publicUserId: string) {
    this.list = new PagedList(scope, (pageNum) => fetchProviderReviews(publicUserId, pageNum), keyOf);
  }

  load() {
    return this.list.refresh();
  }
}

interface ReviewListParams {
  publicUserId: string;
  displayName: string;
}

/** All reviews of a provider. */
export const ReviewListPage: PageView<ReviewListParams> = observer(({ publicUserId, displayName }) => {
  const { list } = useScreen((scope) => new ReviewListScreen(scope, publicUserId));
  return (
    <PageFrame title={`${displayName}的评价`}>
      <PullToRefreshList
        list={list}
        keyOf={keyOf}
        loadingText="正在加载评价"
        failureTitle="评价暂时无法加载"
        className="px-16 pt-4 pb-28"
        empty={
          <EmptyStateView
            icon={ReviewIcon}
            title="暂无评价"
            description="完成订单后，老板的评价会显示在这里"
          />
        }
        row={(review, index) => (
          <div className={index ? 'border-t' : ''}>
            <ReviewCard review={review} />
          </div>
        )}
      />
    </PageFrame>
  );
});
