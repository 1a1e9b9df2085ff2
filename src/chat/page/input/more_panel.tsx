import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import MentionIcon from '~icons/ic/round-alternate-email';
import FileIcon from '~icons/ic/round-folder';
import CameraIcon from '~icons/ic/round-photo-camera';
import AlbumIcon from '~icons/ic/round-photo-library';
import FilmIcon from '~icons/ic/round-videocam';
import type { ChatInput } from './chat_input';

/** An item of the "more" panel. */
export interface InputTool {
  label: string;
  icon: Icon;
  color: string;
  onTap: () => unknown;
}

export const attachmentTools = (input: ChatInput): InputTool[] => [
  { label: '相册', icon: AlbumIcon, color: '#4caf50', onTap: () => input.attach('album') },
  { label: '拍摄', icon: CameraIcon, color: '#2196f3', onTap: () => input.attach('camera') },
  { label: '录像', icon: FilmIcon, color: '#3f51b5', onTap: () => input.attach('record') },
  { label: '文件', icon: FileIcon, color: '#ff9800', onTap: () => input.attach('file') },
];

export const mentionTools = (input: ChatInput): InputTool[] =>
  input.isGroup
    ? [{ label: '@成员', icon: MentionIcon, color: '#14b8a6', onTap: () => input.pickMention() }]
    : [];

export const MorePanel = ({ tools }: { tools: readonly InputTool[] }) => (
  <div className="grid grid-cols-4 gap-x-8 landscape:grid-cols-8 gap-y-14 pt-4 pb-12">
    {tools.map(({ label, icon: Drawing, color, onTap }) => (
      <Tappable key={label} onTap={onTap} className="flex min-w-0 flex-col items-center gap-6">
        <span
          className="flex size-56 items-center justify-center rounded-14 bg-current/10 dark:bg-current/20"
          style={{ color }}
        >
          <Drawing className="size-24" />
        </span>
        <span className="line-clamp-2 text-12 leading-[1.15] text-secondary">{label}</span>
      </Tappable>
    ))}
  </div>
);
