/*
 * Draws the tab bar of a master's page and the content of the selected tab. The screen object
 * decides which tabs exist and which is current; a tap calls its selectTab, and the observers
 * redraw from the new value. The two service tabs share one package chooser with different offers
 * and colours, while reviews and posts have their own components.
 */
import { observer } from 'mobx-react-lite';
import { FadeRiseIn } from '@/ui_kit/motion/entrance';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import { isCoaching } from '../records';
import type { MasterPageScreen, MasterTab } from './master_page_screen';
import { PackageChooser } from './package_chooser';
import { PostsTab } from './posts_tab';
import { ReviewsTab } from './reviews_tab';

interface TabLook {
  label: string;
  /** Paints the label and its mark. */
  gradient?: string;
}

/**
 * Typed as a full record, so a new kind of tab does not compile until it has a look here. The
 * order on screen comes from screen.tabs, not from this object.
 */
const looks: Record<MasterTab, TabLook> = {
  companion: { label: '陪', gradient: 'linear-gradient(90deg, #ec4899, #a855f7)' },
  coaching: { label: '练', gradient: 'linear-gradient(90deg, #ff8a00, #ff4d1f)' },
  reviews: { label: '评价' },
  posts: { label: '社区' },
};

/** What the master sells, what buyers say and what he posts. */
export const MasterTabs = observer(({ screen }: { screen: MasterPageScreen }) => (
  <div className="rounded-16 bg-surface shadow-card">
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

/**
 * With a gradient, the label is transparent text through which the background shows, faded while
 * the tab is not selected. Without one, weight and colour mark the selection. The mark below grows
 * from no width to full width in both cases.
 */
const TabButton = ({ look: { label, gradient }, isCurrent, onTap }: TabButtonProps) => (
  <button
    type="button"
    role="tab"
    aria-selected={isCurrent}
    onClick={withOperationHaptic(onTap, isCurrent)}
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
      className={`absolute bottom-0 h-3 rounded-full transition-[width] ${gradient ? '' : 'bg-brand'} ${isCurrent ? 'w-36' : 'w-0'}`}
      style={{ background: gradient }}
    />
  </button>
);

/**
 * The parent keys this by tab, so it is mounted anew on each switch. Otherwise React would keep
 * the same PackageChooser, with any state inside it, between the companion and coaching tabs.
 */
const TabContent = observer(({ screen }: { screen: MasterPageScreen }) => {
  const { tab } = screen;
  // The detail must be loaded before a tab that uses it is shown.
  const detail = screen.detail!;
  if (tab === 'reviews') return <ReviewsTab screen={screen} detail={detail} />;
  if (tab === 'posts') return <PostsTab screen={screen} />;
  // Splits the packages in two: the coaching tab keeps those for which isCoaching is true, the
  // companion tab those for which it is false.
  const isForCoaching = tab === 'coaching';
  return (
    <PackageChooser
      packages={detail.packages.filter((offer) => isCoaching(offer) === isForCoaching)}
      accentColor={isForCoaching ? 'var(--color-coaching)' : 'var(--color-companion)'}
      choice={screen.packageChoice}
      onChoose={screen.choosePackages}
      onOrder={screen.order}
    />
  );
});
