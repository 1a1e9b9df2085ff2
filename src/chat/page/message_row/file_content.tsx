import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { FILE_KIND_LOOKS, fileKindOfName } from '@/ui_kit/files/file_kinds';
import { formatFileSize } from '@/ui_kit/theme/size_text';

interface FileContentProps {
  name: string;
  size: number;
  isOwn: boolean;
  /** The progress of an upload or download in percent. */
  progress?: number;
}

export const FileContent = ({ name, size, isOwn, progress }: FileContentProps) => {
  const { icon: Drawing, color } = FILE_KIND_LOOKS[fileKindOfName(name)];
  return (
    <span className="flex min-w-0 items-center gap-12">
      <span
        className="flex size-44 shrink-0 items-center justify-center rounded-12 bg-current/15"
        style={{ color: isOwn ? undefined : color }}
      >
        {progress === undefined ? (
          <Drawing className="size-24" />
        ) : (
          <LoadingIndicator className="" progress={progress / 100} ringSize={26} />
        )}
      </span>
      <span className="flex min-w-0 flex-col gap-4">
        <span className="line-clamp-2 text-14 font-bold wrap-anywhere">{name || '文件'}</span>
        <span className={`text-11 tabular-nums ${isOwn ? 'text-white/70' : 'text-secondary'}`}>
          {[size > 0 && formatFileSize(size), progress !== undefined && `${progress}%`]
            .filter(Boolean)
            .join(' · ')}
        </span>
      </span>
    </span>
  );
};
