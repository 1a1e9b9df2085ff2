/*
 * Shows the page with a large cover picture, a bar that changes as the page scrolls and content
 * that overlaps the picture. CoverPage owns the scrolling and tells the bar whether it is filled;
 * the bar passes that on to its buttons. The content carries the money texts in their variants and
 * enough blank cards to make the page scroll.
 */
import { MediaOverlayButton } from '@/ui_kit/basics/glass';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { CoverBackButton, CoverPage, profileCoverHeight } from '@/ui_kit/cover_page';
import { GoldBeanAmount, GoldBeanIcon, SignedMoneyText } from '@/ui_kit/money';
import ShareIcon from '~icons/ic/round-share';

/**
 * Resolves after a second and a half and changes nothing, so the refresh indicator stays visible
 * long enough to be looked at.
 */
const wait = () => new Promise((done) => setTimeout(done, 1500));

export default function Cover() {
  // The bar is a function because its buttons depend on the scroll state: the back button takes
  // isFilled as it is, the share button takes the opposite in overMedia. The gradient over the
  // picture ends in the page background colour, so the lower edge of the cover shows no seam.
  // Among the amounts, -5 together with showPlus is the case where a plus sign would be wrong.
  return (
    <CoverPage
      cover={
        <>
          <img
            src="/assets/provider_covers/sakura.svg"
            alt=""
            className="size-full object-cover object-top"
          />
          <div className="absolute inset-0 bg-linear-to-b from-transparent from-50% to-page-background" />
        </>
      }
      height={profileCoverHeight()}
      overlap={56}
      title="林小夏和她特别特别长的名字"
      onRefresh={wait}
      bar={(isFilled) => (
        <>
          <CoverBackButton isFilled={isFilled} onTap={() => {}} />
          <span className="flex-1" />
          <MediaOverlayButton icon={ShareIcon} label="分享" onTap={() => {}} overMedia={!isFilled} />
        </>
      )}
    >
      <div className="flex flex-col gap-12 px-16 pb-40">
        <div className="flex items-center gap-14">
          <span className="size-76 rounded-full border-3 border-white bg-accent" />
          <div className="flex flex-col items-start gap-6">
            <span className="text-19 font-black">林小夏</span>
            <PrettyIdBadge prettyId="820417" isPretty={false} />
          </div>
        </div>
        <div className="flex flex-wrap items-center gap-16 rounded-20 bg-surface p-14 shadow-card">
          <GoldBeanIcon className="size-40" />
          <GoldBeanAmount amount={32850} showIcon={false} className="text-19 font-black" />
          <GoldBeanAmount amount={4500} className="text-19 font-black text-brand-gradient" />
          <GoldBeanAmount amount={120000} showUnit showPlus className="text-13 font-bold text-success" />
          <GoldBeanAmount amount={-5} showPlus className="text-13" />
          <SignedMoneyText amount={1280} className="text-15 font-black" />
        </div>
        {Array.from({ length: 12 }, (_, index) => (
          <div key={index} className="h-96 rounded-20 bg-surface shadow-card" />
        ))}
      </div>
    </CoverPage>
  );
}
