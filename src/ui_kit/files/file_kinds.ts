import AppIcon from '~icons/ic/round-android';
import AudioIcon from '~icons/ic/round-audio-file';
import PresentationIcon from '~icons/ic/round-co-present';
import DataIcon from '~icons/ic/round-data-object';
import DocumentIcon from '~icons/ic/round-description';
import ArchiveIcon from '~icons/ic/round-folder-zip';
import ImageIcon from '~icons/ic/round-image';
import OtherIcon from '~icons/ic/round-insert-drive-file';
import DesignIcon from '~icons/ic/round-palette';
import PdfIcon from '~icons/ic/round-picture-as-pdf';
import SpreadsheetIcon from '~icons/ic/round-table-chart';
import TextIcon from '~icons/ic/round-text-snippet';
import VideoIcon from '~icons/ic/round-video-file';
import type { Icon } from '../theme/icon';

interface KindLook {
  label: string;
  color: string;
  icon: Icon;
}

/** The label, colour and icon of each kind of file. */
export const FILE_KIND_LOOKS = {
  image: { label: '图片', color: '#14b8a6', icon: ImageIcon },
  pdf: { label: 'PDF', color: '#ff5252', icon: PdfIcon },
  word: { label: '文档', color: '#2563eb', icon: DocumentIcon },
  spreadsheet: { label: '表格', color: '#16a34a', icon: SpreadsheetIcon },
  presentation: { label: '演示', color: '#ea580c', icon: PresentationIcon },
  archive: { label: '压缩包', color: '#f59e0b', icon: ArchiveIcon },
  androidApp: { label: '安装包', color: '#22c55e', icon: AppIcon },
  design: { label: '设计稿', color: '#a855f7', icon: DesignIcon },
  audio: { label: '音频', color: '#0ea5e9', icon: AudioIcon },
  video: { label: '视频', color: '#8b5cf6', icon: VideoIcon },
  text: { label: '文本', color: '#9e9e9e', icon: TextIcon },
  data: { label: '数据', color: '#64748b', icon: DataIcon },
  other: { label: '文件', color: '#9e9e9e', icon: OtherIcon },
} satisfies Record<string, KindLook>;

export type FileKind = keyof typeof FILE_KIND_LOOKS;

const EXTENSIONS: Partial<Record<FileKind, string>> = {
  image: 'jpg jpeg png gif webp heic heif',
  pdf: 'pdf',
  word: 'doc docx',
  spreadsheet: 'xls xlsx csv',
  presentation: 'ppt pptx',
  archive: 'zip rar 7z tar gz',
  androidApp: 'apk ipa',
  design: 'psd ai sketch',
  audio: 'mp3 aac wav m4a',
  video: 'mp4 mov m4v avi mkv webm',
  text: 'txt log',
  data: 'json xml yaml yml',
};

const kinds = new Map(
  Object.entries(EXTENSIONS).flatMap(([kind, extensions]) =>
    extensions.split(' ').map((extension) => [extension, kind as FileKind] as const),
  ),
);

// A dot at the start of a name does not begin an extension.
const kindByExtension = (path: string) =>
  kinds.get(/[^/\\]\.([^./\\]+)$/.exec(path)?.[1]?.toLowerCase() ?? '');

/** The kind of a file, from its name or address. */
export function fileKindOfName(name: string): FileKind {
  const path = name.trim();
  const withoutQuery = path.replace(/[?#].*$/, '');
  // In a file name, "#" and "?" are ordinary characters.
  return kindByExtension(withoutQuery) ?? kindByExtension(path) ?? 'other';
}

const cleanName = (path: string) =>
  path
    .replace(/^.*[/\\]/s, '')
    .replace(/[:*?"<>|]/g, '_')
    .trim();

/** A name that every phone can store: the wanted one, the file's own, or "文件". */
export function safeFileName(wanted: string, ownName: string): string {
  const name = cleanName(wanted);
  if (name && name !== '.' && name !== '..') return name;
  return cleanName(ownName) || '文件';
}
