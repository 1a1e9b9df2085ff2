import CheckIcon from '~icons/ic/round-check';

/** Marks a picture that can no longer be removed. */
export const SubmittedChip = () => (
  <span className="flex items-center gap-2 rounded-full bg-black/55 px-6 py-2 text-10 font-bold text-white">
    <CheckIcon className="size-11" />
    已提交
  </span>
);
