/*
 * Shows a provider's latest posts as a grid of three columns. The screen model loads them and
 * tracks the request under the key 'posts'; this tab only picks the matching view: spinner, retry,
 * empty state or grid. The order of these checks matters, as the list alone cannot tell loading,
 * failure and emptiness apart.
 */
import { observer } from 'mobx-react-lite';
import type { Moment } from '@/community/records';
import { EmptyStateView, RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PostsIcon from '~icons/ic/round-photo-library';
import PlayIcon from '~icons/ic/round-play-arrow';
import { PicturePlaceholder } from './picture_placeholder';
import type { ProviderPageScreen } from './provider_page_screen';

/** The latest posts. */
export const PostsTab = observer(({ screen }: { screen: ProviderPageScreen }) => {
  // The functions are taken off the screen and called without it, so they must not depend on
  // `this` being passed.
  const { scope, posts, loadPosts, openPosts } = screen;
  // Comes before the failure check, so a running retry shows the spinner whether or not the old
  // failure is still recorded.
  if (scope.isBusy('posts')) {
    return (
      <div className="flex justify-center py-20">
        <LoadingIndicator spinning ringSize={28} />
      </div>
    );
  }
  // Must precede the check for an empty list, or a failed first load would claim that there are no
  // posts.
  if (scope.failure('posts')) {
    return (
      <div className="py-20">
        <RetryPill onRetry={loadPosts} />
      </div>
    );
  }
  if (!posts.length) {
    return (
      <div data-testid="provider-moments-empty">
        <EmptyStateView icon={PostsIcon} title="暂无动态" compact />
      </div>
    );
  }
  // A tap on any post leads to the same place as the link below the grid, not to that single post.
  return (
    <div>
      <div className="grid grid-cols-3 gap-8">
        {posts.map((post) => (
          <Tappable
            key={post.id}
            label={post.content || '动态'}
            onTap={openPosts}
            className="min-w-0 self-start text-start"
          >
            <PostCell post={post} />
          </Tappable>
        ))}
      </div>
      <Tappable
        data-testid="provider-moments-view-all"
        onTap={openPosts}
        className="-mb-10 flex w-full items-center justify-center py-14 text-13 font-bold text-accent"
      >
        查看全部动态
        <ChevronIcon className="size-16" />
      </Tappable>
    </div>
  );
});

/**
 * Draws a post as a picture with its text below, or as a square of text if it has no usable
 * picture.
 */
function PostCell({ post: { id, content, isVideo, mediaCount, media } }: { post: Moment }) {
  const [first] = media;
  // The cover wins over the medium itself. A video without a cover gives an empty string, because
  // its URL is no picture, and so ends up as a text cell, just like a post without media.
  const pictureUrl = first && (first.coverUrl || (isVideo ? '' : first.url));
  if (!pictureUrl) {
    return (
      <span className="flex aspect-square items-center rounded-10 bg-page-background p-8 text-11">
        <span className={`line-clamp-5 wrap-anywhere ${content ? '' : 'text-secondary'}`}>
          {content || '暂无内容'}
        </span>
      </span>
    );
  }
  // `mediaCount` counts only from two upwards; otherwise the length of `media` decides. A count of
  // 9 with three media gives 9, a count of 0 with three gives 3. Videos give 0, which hides the
  // number.
  const pictureCount = isVideo ? 0 : mediaCount >= 2 ? mediaCount : media.length;
  return (
    <>
      <span className="relative block">
        <NetworkImageView
          url={pictureUrl}
          namespace="community_media"
          cacheKey={`${id}:0`}
          placeholder={<PicturePlaceholder />}
          className="aspect-square w-full rounded-10"
        />
        {isVideo && (
          <span className="absolute inset-0 flex items-center justify-center rounded-10 bg-black/22 text-white">
            <span className="flex size-28 items-center justify-center rounded-full bg-black/55">
              <PlayIcon className="size-18" />
            </span>
          </span>
        )}
        {pictureCount > 1 && (
          <span className="absolute top-5 right-5 rounded-[5px] bg-black/55 px-4 py-1 text-[0.5625rem] leading-[1.3] font-bold text-white">
            {pictureCount} 图
          </span>
        )}
      </span>
      {content && (
        <span className="mt-6 block min-h-38">
          <span className="line-clamp-2 text-11 font-medium wrap-anywhere">{content}</span>
        </span>
      )}
    </>
  );
}
