/*
 * Shows a rating as two layers of equal size: outlined stars in the border colour, and above them
 * full stars clipped to the rating's share. Both pictures are built once when the module loads and
 * are shared by the ratings on a page.
 */
import { maskedBy } from '../theme/masked_by';

const SHAPE = 'M12.0 3.6 14.5 9.3 20.7 9.9 16.0 14.0 17.3 20.1 12.0 16.9 6.7 20.1 8.0 14.0 3.3 9.9 9.5 9.3z';

/** Five stars are drawn as one picture, since a list may show hundreds of them. */
const starsOf = (fill: string) => {
  const star = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><path d="${SHAPE}" fill="${fill}" stroke="#000" stroke-width="1.9" stroke-linejoin="round"/></svg>`;
  // The SVG must be encoded, because its quotes would end the `url("…")` and a `#` would start a
  // fragment. `space` repeats whole stars and spreads the spare width between them: at size 11 the
  // box is 59 wide, so five stars leave four gaps of 1.
  return `url("data:image/svg+xml,${encodeURIComponent(star)}") 0 / auto 100% space`;
};
const OUTLINED = starsOf('none');
const FULL = starsOf('#000');

interface StarRatingProps {
  /** 0 to 5; undefined if unknown. */
  rating?: number;
  starSize?: number;
}

export function StarRating({ rating = 0, starSize = 11 }: StarRatingProps) {
  // A rating of 4 gives 0.8, so 20 percent is clipped from the right. Values outside 0 to 5 stop
  // at an empty or a full row.
  const share = Math.min(1, Math.max(0, rating / 5));
  return (
    <span
      role="img"
      aria-label={`${rating} 分`}
      className="relative inline-block shrink-0"
      style={{ width: starSize * 5 + 4, height: starSize }}
    >
      <span
        className="absolute inset-0"
        style={{ background: 'var(--color-border)', ...maskedBy(OUTLINED) }}
      />
      <span
        className="absolute inset-0 bg-warning"
        style={{ ...maskedBy(FULL), clipPath: `inset(0 ${100 - share * 100}% 0 0)` }}
      />
    </span>
  );
}
