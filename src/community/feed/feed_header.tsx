import { CircleIconButton, SearchIconButton } from '@/ui_kit/basics/icon_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import MenuIcon from '~icons/ic/round-menu';

interface FeedTabProps {
  label: string;
  selected: boolean;
  /** Over a video, the colours are light. */
  overVideo: boolean;
  onTap: () => void;
  /** A badge at the upper right. */
  badge?: string;
}

const FeedTabLabel = ({ label, selected, overVideo, onTap, badge }: FeedTabProps) => (
  <Tappable
    aria-pressed={selected}
    onTap={onTap}
    quiet={selected}
    className={`tap flex flex-col items-center gap-6 ${
      overVideo ? 'text-white [text-shadow:0_0_8px_#00000073]' : 'text-primary'
    }`}
  >
    <span
      className={`leading-[1.3] transition-[font-size] ${selected ? 'text-[1.125rem] font-black' : 'text-16 font-bold'}`}
    >
      {label}
    </span>
    <span className={`h-3 rounded-full bg-brand-gradient transition-[width] ${selected ? 'w-22' : 'w-0'}`} />
    {badge && (
      <span className="absolute -top-6 left-full -ml-4 rounded-full bg-brand-gradient px-4 text-[0.5rem] leading-[1.5] font-bold text-white">
        {badge}
      </span>
    )}
  </Tappable>
);

interface CommunityHeaderProps {
  showsVideos: boolean;
  hasVideos: boolean;
  onCommunity: () => void;
  onVideos: () => void;
  onDrawer: () => void;
  onSearch: () => void;
}

/** The header of the tab "社区", which switches between the feed and the short videos. */
export const CommunityFeedHeader = ({
  showsVideos,
  hasVideos,
  onCommunity,
  onVideos,
  onDrawer,
  onSearch,
}: CommunityHeaderProps) => (
  <header className="relative shrink-0 pt-safe">
    <div className="flex h-60 items-end justify-center gap-24 pb-8">
      <FeedTabLabel label="社区" selected={!showsVideos} overVideo={showsVideos} onTap={onCommunity} />
      {hasVideos && (
        <FeedTabLabel
          label="星秀"
          selected={showsVideos}
          overVideo={showsVideos}
          onTap={onVideos}
          badge="HOT"
        />
      )}
    </div>
    {!showsVideos && (
      <div className="pointer-events-none absolute inset-x-16 bottom-8 flex items-center justify-between *:pointer-events-auto">
        <CircleIconButton icon={MenuIcon} label="菜单" onTap={onDrawer} />
        <SearchIconButton onTap={onSearch} />
      </div>
    )}
  </header>
);
