/*
 * Shows the tab bar of a provider's page and the content of the current tab. The screen model owns
 * the current tab and the package choice; the components here only read them and pass taps back.
 * `keepHeight` is called in the capture phase, so it runs before the click handlers inside the
 * card can replace the content. The content is keyed by tab, so switching mounts it anew.
 */
import { observer } from 'mobx-react-lite';
import { type ServiceType, serviceTypeAccentColor, serviceTypeGradient } from '@/games/service_types';
import { Tappable } from '@/ui_kit/basics/tappable';
import { keepHeight } from '@/ui_kit/lists/keep_height';
import { FadeRiseIn } from '@/ui_kit/motion/entrance';
import { isCoaching } from '../public_provider';
import { PackageChooser } from './package_chooser';
import { PostsTab } from './posts_tab';
import type { ProviderPageScreen, ProviderTab } from './provider_page_screen';
import { ReviewsTab } from './reviews_tab';

interface TabLook {
  label: string;
  /** Colours the label and its indicator. */
  serviceType?: ServiceType;
}

/**
 * The `Record` type makes the compiler demand an entry for each tab. An entry without
 * `serviceType` gets the plain label and the brand gradient.
 */
const looks: Record<ProviderTab, TabLook> = {
  companion: { label: '陪', serviceType: 'COMPANION' },
  coaching: { label: '练', serviceType: 'COACHING' },
  reviews: { label: '评价' },
  posts: { label: '社区' },
};

/** The tabs with packages, reviews and posts. */
export const ProviderTabs = observer(({ screen }: { screen: ProviderPageScreen }) => (
  <div
    onClickCapture={({ currentTarget }) => keepHeight(currentTarget)}
    className="rounded-16 bg-surface shadow-card"
  >
    <div role="tablist" className="flex border-b">
      {screen.tabs.map((tab) => (
        <TabButton
          key={tab}
          look={looks[tab]}
          isCurrent={tab === screen.tab}
          onTap={() => screen.selectTab(tab)}
        />
      ))}
    </div>
    <FadeRiseIn trigger={screen.tab} className="p-14">
      <TabContent key={screen.tab} screen={screen} />
    </FadeRiseIn>
  </div>
));

interface TabButtonProps {
  look: TabLook;
  isCurrent: boolean;
  onTap: () => void;
}

const TabButton = ({ look: { label, serviceType }, isCurrent, onTap }: TabButtonProps) => {
  // Undefined for reviews and posts. The inline background is then left out, so that the class
  // `bg-brand-gradient` takes effect.
  const gradient = serviceType && serviceTypeGradient(serviceType);
  // Each tab keeps its indicator mounted and only changes its width, from `w-0` to `w-36`, since a
  // newly mounted element would have no width to animate from.
  return (
    <Tappable
      role="tab"
      aria-selected={isCurrent}
      onTap={onTap}
      quiet={isCurrent}
      className="relative flex min-h-48 min-w-0 flex-1 items-center justify-center"
    >
      {gradient ? (
        <span
          className={`bg-clip-text text-16 font-black text-transparent transition-opacity ${isCurrent ? '' : 'opacity-55'}`}
          style={{ backgroundImage: gradient }}
        >
          {label}
        </span>
      ) : (
        <span className={`text-14 ${isCurrent ? 'font-black text-primary' : 'font-semibold text-secondary'}`}>
          {label}
        </span>
      )}
      <span
        className={`absolute bottom-0 h-3 rounded-full transition-[width] ${gradient ? '' : 'bg-brand-gradient'} ${isCurrent ? 'w-36' : 'w-0'}`}
        style={{ background: gradient }}
      />
    </Tappable>
  );
};

/**
 * Companion and coaching both lead to a `PackageChooser`, fed with complementary halves of the
 * package list. The choice lives in the screen, so mounting a new chooser does not lose it by
 * itself.
 */
const TabContent = observer(({ screen }: { screen: ProviderPageScreen }) => {
  const { tab } = screen;
  // The tabs may only be rendered once the screen has its details.
  const detail = screen.detail!;
  if (tab === 'reviews') return <ReviewsTab screen={screen} detail={detail} />;
  if (tab === 'posts') return <PostsTab screen={screen} />;
  const isForCoaching = tab === 'coaching';
  return (
    <PackageChooser
      packages={detail.packages.filter((offer) => isCoaching(offer) === isForCoaching)}
      accentColor={serviceTypeAccentColor(isForCoaching ? 'COACHING' : 'COMPANION')}
      choice={screen.packageChoice}
      onChoose={screen.choosePackages}
      onOrder={screen.order}
    />
  );
});
