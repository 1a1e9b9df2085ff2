import { maskedBy } from '@/ui_kit/theme/masked_by';

const DRAWING = 'url(/assets/icons/message_circle.svg) center / contain no-repeat';

/** Takes the text colour, like all icons. */
export const MessagesIcon = ({ className = '' }: { className?: string }) => (
  <span className={`block bg-current ${className}`} style={maskedBy(DRAWING)} />
);
