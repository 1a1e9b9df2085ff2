import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { UploadEntry } from '@/ui_kit/files/upload_entry';
import AddPhotoIcon from '~icons/ic/round-add-a-photo';

interface IdPhotoSlotProps {
  label: string;
  photo: UploadEntry | undefined;
  onTap: () => void;
}

/** The photo of one side of the ID card. */
export const IdPhotoSlot = observer(({ label, photo, onTap }: IdPhotoSlotProps) => (
  <Tappable
    label={label}
    aria-description={photo && stateOf(photo)}
    onTap={onTap}
    press="shrink"
    className={`relative flex h-176 w-full flex-col items-center justify-center overflow-hidden rounded-[18px] border bg-surface ${
      photo?.error ? 'border-danger' : ''
    }`}
  >
    {photo ? (
      <>
        <img src={photo.file?.address} alt="" className="absolute inset-0 size-full object-cover" />
        <span className="absolute inset-x-0 bottom-0 bg-black/58 py-8 text-center text-11 font-bold text-white tabular-nums">
          {stateOf(photo)}
        </span>
        {photo.uploading && (
          <span
            className="absolute start-0 bottom-0 h-3 bg-accent transition-[width]"
            style={{ width: `${100 * photo.progress}%` }}
          />
        )}
      </>
    ) : (
      <>
        <AddPhotoIcon className="size-30 text-accent" />
        <span className="mt-8 text-12 font-bold">{label}</span>
        <span className="mt-3 text-10 text-secondary">画面完整、文字清晰，支持 5MB 内图片</span>
      </>
    )}
  </Tappable>
));

function stateOf({ uploading, progress, stored }: UploadEntry): string {
  if (uploading) return `上传中 ${Math.round(progress * 100)}%`;
  return stored ? '已上传 · 点击更换' : '点击重试';
}
