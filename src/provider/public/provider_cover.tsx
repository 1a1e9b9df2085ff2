/*
 * Decides which picture stands for a provider's cover and draws it. A cover record is first
 * matched against the built-in presets; a match is shown from the app's own assets, and anything
 * else is loaded from the network as an uploaded picture. The mark for verified covers is a
 * separate wrapper that can go around any content.
 */
import type { ReactNode } from 'react';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import CheckIcon from '~icons/ic/round-check';
import type { ProviderShop } from '../centre/provider_record';

/** A built-in cover. */
export interface CoverPreset {
  /**
   * Compared with the record's coverAssetId and also used as the file name, so it cannot be
   * renamed alone.
   */
  key: string;
  label: string;
  /** The backend's id of the picture. The default cover has none. */
  pictureId?: string;
}

/** In display order. */
export const coverPresets: readonly CoverPreset[] = [
  { key: 'default', label: '默认' },
  { key: 'neon', label: '霓虹', pictureId: '2064607111729684481' },
  { key: 'sakura', label: '樱庭', pictureId: '2064607142125805570' },
  { key: 'arena', label: '赛场', pictureId: '2064607143199547393' },
  { key: 'starrail', label: '星轨', pictureId: '2064607143388291074' },
  { key: 'cyber', label: '电路', pictureId: '2064607143606394882' },
  { key: 'snow', label: '雪峰', pictureId: '2064607144009048066' },
  { key: 'ocean', label: '深海', pictureId: '2064607144537530370' },
  { key: 'rain', label: '夜雨', pictureId: '2064607145267339265' },
  { key: 'pixel', label: '像素', pictureId: '2064607146122977281' },
  { key: 'gold', label: '金殿', pictureId: '2064607146458521602' },
];

/**
 * The preset neon, for example, gives /assets/provider_covers/neon.svg.
 */
const coverPresetAddress = ({ key }: CoverPreset) => `/assets/provider_covers/${key}.svg`;

export type ProviderCover = Pick<ProviderShop, 'coverAssetId' | 'coverOssId' | 'coverUrl'>;

/** Returns the built-in cover in use, or undefined for an uploaded picture. */
export function presetOfCover(cover: ProviderCover | undefined): CoverPreset | undefined {
  const key = cover?.coverAssetId.trim();
  // The key default does not settle the choice here, so a record with that key and an address
  // still shows its uploaded picture.
  const chosen = coverPresets.find((preset) => preset.key === key && key !== 'default');
  if (chosen) return chosen;
  // Comes before the lookup by picture id: a record with an address counts as uploaded whatever
  // its coverOssId is.
  if (cover?.coverUrl.trim()) return undefined;
  const { coverOssId } = cover ?? {};
  // A missing record, or an id that no preset has, ends at the first preset, so the default must
  // stay first in the list.
  return coverPresets.find(({ pictureId }) => pictureId && pictureId === coverOssId) ?? coverPresets[0];
}

interface ProviderCoverProps {
  cover: ProviderCover | undefined;
  /** Shown until the uploaded picture is drawn. */
  placeholder?: ReactNode;
  fit?: 'cover' | 'contain';
  className?: string;
}

/** A provider's cover, built-in or uploaded. */
export function ProviderCoverView({ cover, placeholder, fit = 'cover', className = '' }: ProviderCoverProps) {
  const preset = presetOfCover(cover);
  if (preset) {
    return (
      <img
        src={coverPresetAddress(preset)}
        alt=""
        draggable={false}
        className={`block ${fit === 'cover' ? 'object-cover' : 'object-contain'} ${className}`}
      />
    );
  }
  // Not blank at this point, because presetOfCover returns undefined just for a cover with an
  // address. The address also serves as the cache key when there is no coverOssId.
  const url = cover?.coverUrl.trim();
  return (
    <NetworkImageView
      url={url}
      namespace="public_provider_cover"
      cacheKey={cover?.coverOssId || url}
      placeholder={placeholder}
      fit={fit}
      className={className}
    />
  );
}

/** Marks a cover photo that the platform has verified. */
export const VerifiedCover = ({
  verified,
  className = '',
  children,
}: {
  /**
   * While this is undefined no mark is shown, the same as for false.
   */
  verified: boolean | undefined;
  /** Size and corners of the cover inside. */
  className?: string;
  children: ReactNode;
}) => (
  <div className={`relative shrink-0 overflow-hidden ${className}`}>
    {children}
    {verified && (
      <span className="absolute top-0 left-0 flex items-center gap-2 rounded-br-10 bg-brand-gradient px-8 py-4 text-[0.5625rem] leading-none font-semibold text-white">
        <CheckIcon className="size-9" />
        头像本人
      </span>
    )}
  </div>
);
