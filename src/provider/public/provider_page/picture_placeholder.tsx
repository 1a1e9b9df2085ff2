import PictureIcon from '~icons/ic/round-image';

/** Stands where a picture is on its way, or will never come. */
export const PicturePlaceholder = () => (
  <span className="flex size-full items-center justify-center bg-accent-tint text-tertiary">
    <PictureIcon className="size-24" />
  </span>
);
