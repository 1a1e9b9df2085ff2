import { maskedBy } from '@/ui_kit/theme/masked_by';

const ICON = 'url(/assets/icons/message_circle.svg) center / contain no-repeat';

/** Takes the text colour, like all icons. */
export const MessagesIcon = ({ className = '' }: { className?: string }) => (
  <span className={`block bg-current ${className}`} style={maskedBy(ICON)} />
);
