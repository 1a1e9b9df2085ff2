import PictureIcon from '~icons/ic/round-image';

/** Shown while a picture loads, and after a failure. */
export const PicturePlaceholder = () => (
  <span className="flex size-full items-center justify-center bg-accent-tint text-tertiary">
    <PictureIcon className="size-24" />
  </span>
);
