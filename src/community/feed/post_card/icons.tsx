import { maskedBy } from '@/ui_kit/theme/masked_by';

/** The app's own icons. Like all icons, they take the colour of the text. */
const drawing =
  (name: string) =>
  ({ className = '' }: { className?: string }) => (
    <span
      aria-hidden="true"
      className={`block bg-current ${className}`}
      style={maskedBy(`url(/assets/icons/${name}.svg) center / contain no-repeat`)}
    />
  );

export const LikeIcon = drawing('thumbs_up');
export const LikedIcon = drawing('thumbs_up_filled');
export const CommentIcon = drawing('message_circle');
