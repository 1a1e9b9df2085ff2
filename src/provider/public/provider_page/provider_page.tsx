import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { GlassIconButton } from '@/ui_kit/basics/glass';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { CoverPage } from '@/ui_kit/cover_page';
import { LateEntrance, StaggeredEntrance } from '@/ui_kit/motion/entrance';
import { back, type PageView, useLayer } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import HeartIcon from '~icons/ic/round-favorite';
import EmptyHeartIcon from '~icons/ic/round-favorite-border';
import PersonIcon from '~icons/ic/round-person';
import NotesIcon from '~icons/ic/round-receipt-long';
import ShareIcon from '~icons/ic/round-share';
import GameIcon from '~icons/ic/round-sports-esports';
import { findInPageSnapshot } from '../page_snapshot';
import type { PublicProviderDetail } from '../public_provider';
import { ProviderActionBar } from './action_bar';
import { BadgeStrip } from './badge_strip';
import { COVER_OVERLAP, CoverTouchArea, PageCover, providerCoverHeight } from './page_cover';
import { ProviderFigures, ProviderIdentity, ProviderSkills } from './page_header';
import { ProviderTabs } from './page_tabs';
import { ProviderPageScreen } from './provider_page_screen';
import { PurchaseNotes } from './purchase_notes';
import { ProviderSectionCard } from './section_card';

interface ProviderPageParams {
  publicUserId: string;
  /** The record known to the page that opened this one. */
  detail?: PublicProviderDetail;
}

export const PublicProviderPage: PageView<ProviderPageParams> = observer(({ publicUserId, detail }) => {
  const layer = useLayer();
  const screen = useScreen((scope) => {
    // After a reload the cache is newer than the parameters, which may lack a favourite mark.
    const known = layer?.isReopened ? findInPageSnapshot(publicUserId) : undefined;
    return new ProviderPageScreen(scope, publicUserId, known ?? detail);
  });
  if (screen.detail) return <ProviderPageContent screen={screen} detail={screen.detail} />;
  return (
    <PageFrame title="" className="flex items-center justify-center pb-56">
      <AwaitedView
        size={72}
        loadingText="正在加载大神资料"
        failure={screen.failure}
        failureTitle="大神资料暂时不可用"
        onRetry={screen.load}
      />
    </PageFrame>
  );
});

interface ContentProps {
  screen: ProviderPageScreen;
  detail: PublicProviderDetail;
}

const ProviderPageContent = observer(({ screen, detail }: ContentProps) => {
  const strip = useRef<HTMLDivElement>(null);
  const [slide, setSlide] = useState(0);
  return (
    <div className="flex size-full flex-col">
      <div className="min-h-0 grow">
        <CoverPage
          cover={<PageCover detail={detail} index={slide} strip={strip} />}
          height={providerCoverHeight()}
          overlap={COVER_OVERLAP}
          bar={(isFilled) => <TopBar screen={screen} isOnPage={isFilled} />}
        >
          <CoverTouchArea detail={detail} strip={strip} onIndex={setSlide} />
          <ProviderSections screen={screen} detail={detail} />
        </CoverPage>
      </div>
      <ProviderActionBar screen={screen} />
    </div>
  );
});

const ProviderSections = observer(({ screen, detail }: ContentProps) => {
  const hasSkills = detail.skillText !== '' || detail.skillImageUrls.length > 0;
  const hasTabs = detail.packages.length > 0 || detail.reviewCount > 0 || screen.scope.isBusy('reviews');
  return (
    <div className="relative flex flex-col gap-12 px-16 pb-24">
      <StaggeredEntrance delay={100}>
        <BadgeStrip detail={detail} />
      </StaggeredEntrance>
      <StaggeredEntrance delay={180}>
        <ProviderIdentity detail={detail} />
      </StaggeredEntrance>
      <LateEntrance delay={240}>
        <ProviderFigures detail={detail} />
      </LateEntrance>
      {hasSkills && (
        <LateEntrance delay={320}>
          <ProviderSectionCard title="游戏技能" icon={GameIcon}>
            <ProviderSkills detail={detail} />
          </ProviderSectionCard>
        </LateEntrance>
      )}
      {hasTabs && (
        <LateEntrance delay={400}>
          <ProviderTabs screen={screen} />
        </LateEntrance>
      )}
      <LateEntrance delay={480}>
        <ProviderSectionCard title="购买须知" icon={NotesIcon}>
          <PurchaseNotes policy={screen.orderPolicy} onReport={screen.report} />
        </ProviderSectionCard>
      </LateEntrance>
    </div>
  );
});

const FullHeartIcon: Icon = (props) => <HeartIcon {...props} className="text-companion" />;

/** `isOnPage` is true once the cover has scrolled away. */
const TopBar = observer(({ screen, isOnPage }: { screen: ProviderPageScreen; isOnPage: boolean }) => {
  const look = { size: 36, iconSize: 17, overMedia: !isOnPage };
  const [heart, heartLabel] = screen.isFavorite ? [FullHeartIcon, '取消收藏'] : [EmptyHeartIcon, '收藏'];
  return (
    <>
      <GlassIconButton {...look} icon={BackIcon} label="返回" onTap={back} />
      <span className="min-w-0 grow truncate text-16 font-black">
        {isOnPage && screen.detail!.displayName}
      </span>
      {!screen.isOwn && (
        <GlassIconButton {...look} icon={PersonIcon} label="主页" onTap={screen.openProfile} />
      )}
      <GlassIconButton {...look} icon={heart} label={heartLabel} onTap={screen.toggleFavorite} />
      <GlassIconButton {...look} icon={ShareIcon} label="分享" onTap={screen.share} />
    </>
  );
});
