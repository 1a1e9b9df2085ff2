/** In place of the input: why nothing can be written. */
export const ChatInputBlockedBar = ({ text }: { text: string }) => (
  <p className="shrink-0 border-t px-16 pt-13 pb-[calc(16px+env(safe-area-inset-bottom,0px))] text-center text-12 font-semibold text-secondary">
    {text}
  </p>
);
