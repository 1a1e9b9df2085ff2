import type { Icon } from '@/ui_kit/theme/icon';
import CameraIcon from '~icons/ic/outline-photo-camera';
import AlbumIcon from '~icons/ic/outline-photo-library';
import LocationIcon from '~icons/ic/outline-place';
import MicrophoneIcon from '~icons/ic/round-mic-none';
import type { WebPermission } from './authorization_store';

/** In order of priority: a request for several permissions shows the first icon. */
export const permissionIcons: Record<WebPermission, Icon> = {
  camera: CameraIcon,
  microphone: MicrophoneIcon,
  location: LocationIcon,
  album: AlbumIcon,
};

export const permissionLabels: Record<WebPermission, string> = {
  location: '位置',
  camera: '摄像头',
  microphone: '麦克风',
  album: '相册/文件',
};
