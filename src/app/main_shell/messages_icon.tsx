import { maskedBy } from '@/ui_kit/theme/masked_by';

const DRAWING = 'url(/assets/icons/message_circle.svg) center / contain no-repeat';

/** Takes the colour of the text, as all icons do. */
export const MessagesIcon = ({ className = '' }: { className?: string }) => (
  <span className={`block bg-current ${className}`} style={maskedBy(DRAWING)} />
);
