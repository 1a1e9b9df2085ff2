import type { LocalFile } from '@/platform/files';
import type { GalleryItem } from '@/ui_kit/viewers';

/** A picked picture for the viewer. */
export const localPicture = (file: LocalFile): GalleryItem => ({
  title: '图片',
  buildContent: () => <img src={file.address} alt="" className="size-full object-contain" />,
});
