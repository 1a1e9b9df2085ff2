import type { ComponentProps } from 'react';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';

interface CardCoverProps {
  picture: ComponentProps<typeof NetworkImageView> | undefined;
}

/** The cover picture of a profile, fading into the page. */
export const CardCover = ({ picture }: CardCoverProps) => (
  <>
    <div className="absolute inset-0 bg-linear-to-br from-header-gradient-top to-page-background" />
    {picture && <NetworkImageView {...picture} className="size-full [&>img]:object-top" />}
    <div className="absolute inset-0 bg-[linear-gradient(rgb(0_0_0/0.08),transparent_50%,color-mix(in_srgb,var(--color-page-background)_78%,transparent)_76%,var(--color-page-background))]" />
  </>
);
