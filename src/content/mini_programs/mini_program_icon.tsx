import { parseWebAddress } from '@/core/values/readers';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';

interface MiniProgramIconProps {
  url: string;
  title: string;
  /** The cache key of the icon. */
  id: string;
  size: number;
}

/** The icon, or the first letter of the title. */
export const MiniProgramIcon = ({ url, title, id, size }: MiniProgramIconProps) => (
  <span
    className="flex shrink-0 items-center justify-center overflow-hidden rounded-[15px] bg-accent-tint text-accent"
    style={{ width: size, height: size }}
  >
    <NetworkImageView
      url={parseWebAddress(url)?.href}
      namespace="mini_program_icons"
      cacheKey={id}
      className="size-full"
      placeholder={
        <span className="flex size-full items-center justify-center text-19 font-black">
          {firstLetter(title, '小')}
        </span>
      }
    />
  </span>
);
