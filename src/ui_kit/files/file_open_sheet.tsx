import { observer } from 'mobx-react-lite';
import { PrimaryActionButton } from '../basics/action_buttons';
import { LoadingIndicator } from '../basics/loading_indicator';
import { showContentSheet } from '../overlays/content_sheet';
import { useScreen } from '../screen_model';
import { formatFileSize } from '../theme/size_text';
import { FILE_KIND_LOOKS, fileKindOfName } from './file_kinds';
import { type DownloadFile, FileOpenScreen } from './file_open_screen';

interface FileOpenSheetProps {
  fileName: string;
  /** In bytes, if known before the download. */
  fileSize?: number;
  download: DownloadFile;
}

const FileKindTile = ({ fileName }: { fileName: string }) => {
  const { color, icon: Drawing } = FILE_KIND_LOOKS[fileKindOfName(fileName)];
  return (
    <span
      className="flex size-52 shrink-0 items-center justify-center rounded-[15px]"
      style={{ color, backgroundColor: `${color}1f` }}
    >
      <Drawing className="size-29" />
    </span>
  );
};

const DownloadProgress = ({ percent }: { percent: number }) => (
  <div className="mt-15">
    <div className="h-7 overflow-hidden rounded-full bg-border">
      <div className="h-full rounded-full bg-accent" style={{ width: `${percent}%` }} />
    </div>
    <div className="mt-8 flex min-h-16 items-center justify-center text-11 text-tertiary tabular-nums">
      {percent < 1 ? <LoadingIndicator /> : `${percent}%`}
    </div>
  </div>
);

/** Downloads a file with a progress bar, then opens it or saves it to the phone. */
const FileOpenSheet = observer(({ fileName, fileSize = 0, download }: FileOpenSheetProps) => {
  const screen = useScreen((scope) => new FileOpenScreen(scope, fileName, download));
  const status = screen.isDownloading ? '下载中' : '准备打开';
  return (
    <>
      <div className="flex items-center gap-12">
        <FileKindTile fileName={fileName} />
        <div className="min-w-0">
          <p className="line-clamp-2 text-14 font-extrabold wrap-anywhere">{fileName}</p>
          <p className="mt-4 text-11 text-tertiary">
            {fileSize > 0 ? `${formatFileSize(fileSize)} · ${status}` : status}
          </p>
        </div>
      </div>
      {screen.isDownloading && <DownloadProgress percent={screen.progress} />}
      {screen.hasFailed && <p className="mt-12 text-11 text-danger">文件准备失败，请重试</p>}
      <div className="mt-16 grid grid-cols-2 gap-12">
        <PrimaryActionButton
          label="保存到手机"
          primary={false}
          busy={screen.isSaving || screen.isDownloading}
          onPressed={screen.save}
        />
        <PrimaryActionButton label="立即打开" busy={screen.isDownloading} onPressed={screen.open} />
      </div>
    </>
  );
});

export const openFilePreview = (file: FileOpenSheetProps) =>
  showContentSheet({ title: '文件预览', body: () => <FileOpenSheet {...file} /> });
