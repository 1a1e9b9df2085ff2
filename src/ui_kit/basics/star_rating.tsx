import FullStar from '~icons/ic/round-star';
import EmptyStar from '~icons/ic/round-star-outline';
import type { Icon } from '../theme/icon';

const Row = ({ star: Star, size }: { star: Icon; size: number }) => (
  <span className="flex gap-1">
    {[1, 2, 3, 4, 5].map((place) => (
      <Star key={place} width={size} height={size} />
    ))}
  </span>
);

interface StarRatingProps {
  /** 0 to 5; nothing is known without it. */
  rating?: number;
  starSize?: number;
  emptyColor?: string;
}

export function StarRating({
  rating = 0,
  starSize = 11,
  emptyColor = 'var(--color-border)',
}: StarRatingProps) {
  const share = Math.min(1, Math.max(0, rating / 5));
  return (
    <span
      role="img"
      aria-label={`${rating} 分`}
      className="relative inline-flex shrink-0"
      style={{ color: emptyColor }}
    >
      <Row star={EmptyStar} size={starSize} />
      <span
        className="absolute inset-0 text-warning"
        style={{ clipPath: `inset(0 ${100 - share * 100}% 0 0)` }}
      >
        <Row star={FullStar} size={starSize} />
      </span>
    </span>
  );
}
