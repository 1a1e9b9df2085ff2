import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { inBatches } from '@/core/values/list_readers';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { MediaOverlayButton } from '@/ui_kit/basics/glass';
import { Tappable } from '@/ui_kit/basics/tappable';
import { premiumLevelPalette } from '@/ui_kit/chips/premium_levels';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { CoverBackButton, type CoverFollower, CoverFrame } from '@/ui_kit/cover_page';
import { SearchField } from '@/ui_kit/inputs/search_field';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { GlowOrb } from '@/ui_kit/motion/lights';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import InfoIcon from '~icons/ic/outline-info';
import RecordsIcon from '~icons/ic/round-receipt-long';
import NumberIcon from '~icons/ic/round-tag';
import { HeroBackdrop } from '../hero_backdrop';
import { OfferCard } from './offer_card';
import type { PremiumIdBuyer } from './premium_id_api';
import { PremiumIdStoreScreen } from './premium_id_store_screen';
import { premiumTierLabel } from './tiers';

/** The height of the dark header, which has a rounded edge. */
const HEAD = 'calc(env(safe-area-inset-top, 0px) + 286px)';
const levels = ['', 'S', 'A', 'B'];

export const PremiumIdStorePage: PageView = observer(() => {
  const screen = useScreen((scope) => new PremiumIdStoreScreen(scope));
  const { buyer } = screen;
  return (
    <CoverFrame
      isBehind
      height={HEAD}
      cover={<StoreBackdrop level={buyer.premiumLevel} />}
      title="靓号"
      bar={(isFilled) => (
        <>
          <CoverBackButton isFilled={isFilled} />
          <span className="grow" />
          <MediaOverlayButton
            icon={RecordsIcon}
            label="购买记录"
            onTap={() => void push(pages.premiumIdRecords)}
            overMedia={!isFilled}
          />
        </>
      )}
    >
      {(follower) => <StoreList screen={screen} follower={follower} />}
    </CoverFrame>
  );
});

interface StoreListProps {
  screen: PremiumIdStoreScreen;
  follower: CoverFollower;
}

const StoreList = observer(({ screen, follower }: StoreListProps) => {
  const { buyer, offers, isOnSale } = screen;
  return (
    <PullToRefreshList
      {...follower}
      className="px-16"
      list={offers}
      rows={inBatches(offers.rows, 2)}
      keyOf={([first]) => first!.id}
      row={(pair) => (
        <div className="grid grid-cols-[repeat(auto-fill,minmax(max(8.5rem,50%-5px),1fr))] gap-10">
          {pair.map((offer) => (
            <OfferCard key={offer.id} offer={offer} onTap={() => void screen.preview(offer)} />
          ))}
        </div>
      )}
      gap={10}
      onRefresh={screen.load}
      isLoading={screen.isLoading}
      failure={screen.failure}
      failureTitle="靓号加载失败"
      empty={<NothingForSale isOnSale={isOnSale} />}
      endText="已经到底啦"
      foot={offers.rows.length > 0 && <StoreFoot offers={offers} />}
    >
      <CurrentNumber buyer={buyer} />
      <div className="flex flex-col gap-12 pt-14 pb-14">
        <LevelFilter screen={screen} />
        {isOnSale && (
          <SearchField
            value={screen.typed}
            onChange={screen.type}
            onSubmit={screen.submit}
            placeholder="搜索想要的号码"
          />
        )}
      </div>
    </PullToRefreshList>
  );
});

const StoreBackdrop = ({ level }: { level: string }) => {
  const { heroTop, heroBottom, glows } = premiumLevelPalette(level);
  const [first, second] = glows;
  const glow = ({ color, opacity }: typeof first) => ({
    opacity,
    backgroundImage: `radial-gradient(closest-side, ${color}, transparent)`,
  });
  return (
    <HeroBackdrop top={heroTop} bottom={heroBottom}>
      <div className="absolute -top-[35%] -left-[28%] h-[70%] w-[80%]" style={glow(first)} />
      <div className="absolute top-[10%] left-[57%] h-[60%] w-[70%]" style={glow(second)} />
      <GlowOrb color={first.color} diameter={180} opacity={0.4} className="top-[8%] -left-[16%]" />
      <GlowOrb
        color={second.color}
        diameter={150}
        opacity={0.3}
        phase={0.375}
        className="top-[36%] -right-[12%]"
      />
    </HeroBackdrop>
  );
};

const CurrentNumber = ({ buyer }: { buyer: PremiumIdBuyer }) => {
  const { isPremiumId, premiumLevel, username, nickname } = buyer;
  return (
    <section
      data-theme="dark"
      className="flex min-h-[calc(env(safe-area-inset-top,0px)+254px)] flex-col items-center px-4 pt-[calc(env(safe-area-inset-top,0px)+54px)] pb-30 text-white"
    >
      <p className="self-start text-11 font-bold tracking-[2.4px] text-white/60">PRETTY ID</p>
      <div
        className="my-auto flex w-full max-w-320 flex-col items-center rounded-22 border bg-black/32 px-16 py-18 text-center shadow-[0_10px_28px_#00000040]"
        style={{ borderColor: `${premiumLevelPalette(premiumLevel).accent}5c` }}
      >
        <p className="text-12 text-white/72">
          当前号码{isPremiumId && ` · ${premiumTierLabel(premiumLevel)}`}
        </p>
        <div className="my-14 max-w-full">
          <PrettyIdBadge
            prettyId={username}
            isPretty={isPremiumId}
            level={premiumLevel}
            size="large"
            effect="showcase"
            textColor="#fff"
            shine
          />
        </div>
        <p className="max-w-full truncate text-12 text-white/60">{nickname}</p>
      </div>
    </section>
  );
};

const LevelFilter = observer(({ screen }: { screen: PremiumIdStoreScreen }) => (
  <div className="grid grid-cols-4 gap-8">
    {levels.map((level) => {
      const isChosen = level === screen.level;
      return (
        <Tappable
          key={level}
          aria-pressed={isChosen}
          onTap={() => screen.chooseLevel(level)}
          quiet={isChosen}
          className={`tap min-h-34 rounded-full border text-13 ${
            isChosen ? 'border-accent bg-surface font-extrabold text-accent' : 'bg-surface text-secondary'
          }`}
        >
          {level ? premiumTierLabel(level) : '全部'}
        </Tappable>
      );
    })}
  </div>
));

const NothingForSale = ({ isOnSale }: { isOnSale: boolean | undefined }) =>
  isOnSale ? (
    <EmptyStateView icon={NumberIcon} title="暂无可购买的靓号" description="换个分类看看，或稍后再来" />
  ) : (
    <p className="text-13 text-secondary">靓号购买暂未开放</p>
  );

const StoreFoot = observer(({ offers }: Pick<PremiumIdStoreScreen, 'offers'>) => (
  <div className="flex flex-col items-center gap-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
    {offers.hasMore && !offers.isLoadingMore && !offers.moreFailure && (
      <PillButton label="加载更多" onTap={offers.loadMore} />
    )}
    <p className="flex items-start gap-5 text-11 text-secondary">
      <InfoIcon className="mt-1 size-13 shrink-0" />
      同一时间只能保留一个靓号，购买新号后旧号将被回收
    </p>
  </div>
));
