import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { ShimmerMask } from '@/ui_kit/motion/lights';
import { parseHexColor } from '@/ui_kit/theme/hex_color';
import SkillIcon from '~icons/ic/round-military-tech';
import PlainIcon from '~icons/ic/round-workspace-premium';
import type { Badge } from '../badge_records';

export const badgeColor = (themeColor = '') => parseHexColor(themeColor, 'var(--color-accent)');

interface BadgeIconProps {
  /** A badge of the catalogue, or of a provider's public record, which has fewer fields. */
  badge: Pick<Badge, 'iconUrl'> & Partial<Pick<Badge, 'id' | 'group' | 'themeColor'>>;
  size: number;
  /** For badges that the user does not have. */
  dimmed?: boolean;
}

/** The icon of a badge, with a moving highlight unless it is dimmed. */
export function BadgeIcon({ badge, size, dimmed = false }: BadgeIconProps) {
  const { id, group, iconUrl, themeColor } = badge;
  const Drawing = group === 'skill' ? SkillIcon : PlainIcon;
  const plainIcon = (
    <span
      className="flex size-full items-center justify-center text-tertiary"
      style={{ color: dimmed ? undefined : badgeColor(themeColor) }}
    >
      <Drawing className="size-[64%]" />
    </span>
  );
  return (
    <span aria-hidden="true" className={`inline-flex shrink-0 ${dimmed ? 'opacity-55' : ''}`}>
      <ShimmerMask size={size} active={!dimmed}>
        <NetworkImageView
          url={iconUrl}
          namespace="badge_icons"
          cacheKey={id && `badge:${id}`}
          fit="contain"
          placeholder={plainIcon}
          className="size-full"
        />
      </ShimmerMask>
    </span>
  );
}
