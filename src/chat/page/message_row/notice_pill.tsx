import { Tappable } from '@/ui_kit/basics/tappable';

interface ChatNoticePillProps {
  text: string;
  /** An optional action. */
  action?: { label: string; onTap: () => void };
}

/** A centred system line in the chat. */
export const ChatNoticePill = ({ text, action }: ChatNoticePillProps) => (
  <div className="flex justify-center px-24 py-8">
    <p className="max-w-[78vw] rounded-[1.1rem] border bg-white/90 px-12 py-6 text-center text-12 leading-[1.35] font-medium wrap-anywhere text-black/54 shadow-card dark:bg-surface/80 dark:text-white/70">
      {text}
      {action && (
        <Tappable className="tap ms-6 font-extrabold text-accent" onTap={action.onTap}>
          {action.label}
        </Tappable>
      )}
    </p>
  </div>
);
