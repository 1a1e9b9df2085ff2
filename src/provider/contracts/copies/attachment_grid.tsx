import { Tappable } from '@/ui_kit/basics/tappable';
import { FILE_KIND_LOOKS, type FileKind } from '@/ui_kit/files/file_kinds';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import AddIcon from '~icons/ic/round-add-photo-alternate';
import CloseIcon from '~icons/ic/round-close';
import WaitingIcon from '~icons/ic/round-hourglass-top';
import {
  type Attachment,
  attachmentKind,
  attachmentRequest,
  attachmentTitle,
  openAttachment,
} from './attachment';
import { MAX_COPIES } from './contract_copies';

interface AttachmentGridProps {
  attachments: readonly Attachment[];
  /** Shows a tile for adding files while there is room. */
  onAdd?: () => void;
  onRemove?: (index: number) => void;
  /** An upload is running. */
  busy?: boolean;
}

/** The copies of a contract. A tap opens one. */
export function AttachmentGrid({ attachments, onAdd, onRemove, busy = false }: AttachmentGridProps) {
  const hasRoom = onAdd !== undefined && attachments.length < MAX_COPIES;
  if (!attachments.length && !hasRoom) return null;
  return (
    <div className="grid grid-cols-3 gap-9">
      {attachments.map((attachment, index) => (
        <AttachmentTile
          key={attachment.url || index}
          attachment={attachment}
          onRemove={onRemove && (() => onRemove(index))}
        />
      ))}
      {hasRoom && <AttachmentAddTile busy={busy} onAdd={onAdd} />}
    </div>
  );
}

const TILE =
  'relative flex aspect-[0.92] w-full flex-col items-center justify-center overflow-hidden rounded-14 border';

interface TileProps {
  attachment: Attachment;
  onRemove?: () => void;
}

function AttachmentTile({ attachment, onRemove }: TileProps) {
  const title = attachmentTitle(attachment);
  const kind = attachmentKind(attachment);
  return (
    <div className={`${TILE} bg-page-background`}>
      {kind === 'image' ? (
        <NetworkImageView
          {...attachmentRequest(attachment.url)}
          placeholder={
            <span className="flex size-full items-center justify-center">
              <AttachmentKindBadge kind="image" />
            </span>
          }
          className="size-full"
        />
      ) : (
        <AttachmentKindBadge kind={kind} title={title} />
      )}
      <Tappable
        label={`查看${title}`}
        className="absolute inset-0 size-full"
        onTap={() => openAttachment(attachment)}
      />
      {onRemove && (
        <Tappable
          label={`移除${title}`}
          className="tap absolute! top-5 right-5 flex size-25 items-center justify-center rounded-full bg-black/58 text-white"
          onTap={onRemove}
        >
          <CloseIcon className="size-15" />
        </Tappable>
      )}
    </div>
  );
}

const AttachmentKindBadge = ({ kind, title }: { kind: FileKind; title?: string }) => {
  const { icon: Drawing, label, color } = FILE_KIND_LOOKS[kind];
  return (
    <span className="flex w-full flex-col items-center gap-5 px-8 text-10 font-extrabold" style={{ color }}>
      <Drawing className="size-34" />
      {label}
      {title && <span className="max-w-full truncate font-medium text-secondary">{title}</span>}
    </span>
  );
};

const AttachmentAddTile = ({ busy, onAdd }: { busy: boolean; onAdd: () => void }) => {
  const Drawing = busy ? WaitingIcon : AddIcon;
  return (
    <Tappable
      disabled={busy}
      onTap={onAdd}
      className={`${TILE} gap-5 border-accent/28 bg-accent-tint text-11 font-extrabold text-accent`}
    >
      <Drawing className="size-28" />
      {busy ? '处理中…' : '添加'}
    </Tappable>
  );
};
