/** More than the cameras of phones take. A file of a few kilobytes can unpack to gigabytes, which freezes the app. */
const MAX_PIXELS = 120_000_000;

/** The size is known before the picture is decoded, provided that it is not displayed yet. */
export const isHuge = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
  naturalWidth * naturalHeight > MAX_PIXELS;
