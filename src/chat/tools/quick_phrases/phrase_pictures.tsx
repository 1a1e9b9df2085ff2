import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { QuickPhrase } from './quick_phrase';

export const PhrasePictures = ({ images, className }: Pick<QuickPhrase, 'images'> & { className: string }) =>
  images.length > 0 && (
    <span className="flex gap-6">
      {images.map(({ id, url }) => (
        <NetworkImageView
          key={id}
          url={url}
          namespace="quick_phrase_image"
          placeholder={<span className="block size-full bg-accent-tint" />}
          className={`rounded-10 ${className}`}
        />
      ))}
    </span>
  );
