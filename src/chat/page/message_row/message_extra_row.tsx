import { FoldedText } from '@/ui_kit/basics/folded_text';
import type { Icon } from '@/ui_kit/theme/icon';

/** A transcript or translation below a message. */
export const MessageExtraRow = ({ icon: Drawing, text }: { icon: Icon; text: string }) => (
  <p className="mt-5 flex max-w-(--narrow-width) gap-6 rounded-12 bg-accent-tint px-11 py-8 text-12 wrap-anywhere text-secondary">
    <Drawing className="mt-2 size-14 shrink-0 text-accent" />
    <span>
      <FoldedText text={text} />
    </span>
  </p>
);
