import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import { brandColor } from '@/ui_kit/theme/palette';
import BoltIcon from '~icons/ic/round-bolt';
import ForumIcon from '~icons/ic/round-forum';
import GameIcon from '~icons/ic/round-sports-esports';

interface BannerSlide {
  title: string;
  headline: string;
  description: string;
  icon: Icon;
  /** From top left to bottom right. */
  gradient: string;
  accent: string;
  chips: readonly string[];
}

export const groupsBannerSlides: readonly BannerSlide[] = [
  {
    title: '找同好',
    headline: '玩同一款游戏的人，都在这里',
    description: '按游戏找群 · 兴趣相投 · 进群就能聊',
    icon: GameIcon,
    gradient: `linear-gradient(135deg, #3b2683, #5b3fd0, ${brandColor})`,
    accent: '#a78bfa',
    chips: ['按游戏筛选', '公开群聊', '一键加入'],
  },
  {
    title: '组队开黑',
    headline: '缺人上分？群里喊一声',
    description: '语音连麦 · 随时组队 · 不怕凑不齐',
    icon: BoltIcon,
    gradient: 'linear-gradient(135deg, #7c2d12, #b45309, #d97706)',
    accent: '#fbbf24',
    chips: [],
  },
  {
    title: '游戏社群',
    headline: '加入游戏社群，热闹不错过',
    description: '攻略交流 · 活动通知 · 赛事讨论',
    icon: ForumIcon,
    gradient: 'linear-gradient(135deg, #831843, #be185d, #e11d48)',
    accent: '#fb7185',
    chips: [],
  },
];

interface BannerProps {
  /** The visible slide. */
  index: number;
  /** The slide being flipped to. */
  chosen: number;
  onSelect: (index: number) => void;
}

export function GroupsBannerSlideCard({ index, chosen, onSelect }: BannerProps) {
  const slide = groupsBannerSlides[index];
  if (!slide) return null;
  const { icon: Drawing, accent } = slide;
  const glow = `linear-gradient(90deg, ${accent}, color-mix(in srgb, ${accent}, white 40%))`;
  return (
    <div
      data-testid="groups-banner-card"
      className="relative h-full overflow-hidden rounded-16 p-14 text-white"
      style={{ background: slide.gradient }}
    >
      <span
        className="absolute -top-40 -right-40 size-140 rounded-full opacity-45 blur-xl"
        style={{ background: accent }}
      />
      <Drawing className="absolute -top-8 right-12 size-110 text-white/10" />
      <div className="relative flex h-full flex-col items-start justify-center">
        <span
          className="rounded-full px-8 py-2 text-[0.5625rem] leading-[1.3] font-bold"
          style={{ background: slide.gradient, boxShadow: `inset 0 0 0 1px ${accent}` }}
        >
          {slide.title}
        </span>
        <p className="mt-6 max-w-full truncate text-16 font-extrabold">{slide.headline}</p>
        <p className="mt-2 text-11 text-white/60">{slide.description}</p>
        {slide.chips.length > 0 && (
          <ul className="mt-6 flex flex-wrap gap-6">
            {slide.chips.map((chip) => (
              <li
                key={chip}
                className="rounded-full bg-white/10 px-8 py-2 text-[0.5625rem] leading-[1.3] text-white/70"
              >
                {chip}
              </li>
            ))}
          </ul>
        )}
      </div>
      <div className="absolute right-14 bottom-10 flex gap-4">
        {groupsBannerSlides.map((other, place) => (
          <Tappable
            key={other.title}
            data-testid={`groups-banner-indicator-${place}`}
            label={other.title}
            aria-current={place === chosen}
            onTap={() => onSelect(place)}
            className={`relative h-3 rounded-full transition-[width] duration-300 after:absolute after:-inset-x-2 after:-inset-y-14 ${
              place === chosen ? 'w-16' : 'w-8 bg-white/30'
            }`}
            style={place === chosen ? { background: glow } : undefined}
          />
        ))}
      </div>
    </div>
  );
}
