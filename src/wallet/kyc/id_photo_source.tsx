import { Tappable } from '@/ui_kit/basics/tappable';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import type { Icon } from '@/ui_kit/theme/icon';
import CameraIcon from '~icons/ic/round-photo-camera';
import GalleryIcon from '~icons/ic/round-photo-library';

type IdPhotoSource = 'camera' | 'gallery';

/** Asks whether to take or pick a photo of the ID card. */
export const askForPhotoSource = (title: string) =>
  showContentSheet<IdPhotoSource>({
    title,
    body: (close) => (
      <div className="grid grid-cols-2 gap-12">
        <SourceTile
          icon={CameraIcon}
          title="拍摄证件"
          text="调用后置相机"
          onTap={() => close('camera')}
          look="from-brand via-[#8b7bff] to-[#38bdf8]"
        />
        <SourceTile
          icon={GalleryIcon}
          title="从相册选择"
          text="仅访问选中图片"
          onTap={() => close('gallery')}
          look="from-[#ec4899] via-[#f472b6] to-[#f59e0b]"
        />
      </div>
    ),
  });

interface SourceTileProps {
  icon: Icon;
  title: string;
  text: string;
  onTap: () => void;
  /** The background of the icon. */
  look: string;
}

const SourceTile = ({ icon: Drawing, title, text, onTap, look }: SourceTileProps) => (
  <Tappable
    label={`${title}，${text}`}
    onTap={onTap}
    press="shrink"
    className="flex flex-col items-center rounded-[18px] border bg-page-background px-8 py-18"
  >
    <span
      className={`flex size-46 items-center justify-center rounded-14 bg-linear-135 text-white dark:brightness-110 ${look}`}
    >
      <Drawing className="size-24" />
    </span>
    <span className="mt-10 text-14 font-bold">{title}</span>
    <span className="mt-2 text-11 text-secondary">{text}</span>
  </Tappable>
);
