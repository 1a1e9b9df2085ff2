import {
  isAllowed,
  KelvaroPermission,
  KelvaroPermissionState,
  needsCameraPermission,
  requestPermissions,
} from '@/platform/permissions';
import {
  type DocumentTypes,
  type PickedItem,
  pickAlbumVideo,
  pickDocuments,
  pickFromAlbum,
  TapExpired,
  takePhoto,
  takeVideo,
} from '@/platform/picking';
import { showConfirmDialog } from '../overlays/confirm_dialog';
import { showInfoToast, showWarningToast } from '../overlays/toasts';
import { guideToAppSettings } from '../prompts/app_settings';
import type { ScreenScope } from '../screen_model';

export type PickStatus =
  | 'selected'
  /** The user chose nothing or left the screen. */
  | 'cancelled'
  /** Another pick or save in the app is still running. */
  | 'busy'
  | 'permissionDenied'
  | 'permanentlyDenied'
  | 'restricted'
  /** All permissions are granted, but the picker needs another tap. */
  | 'tapExpired'
  | 'failed';

export interface PickResult {
  status: PickStatus;
  /** Not empty if selected, otherwise empty. */
  items: readonly PickedItem[];
  error?: unknown;
}

interface PickGuard {
  maxCount?: number;
  permissions?: KelvaroPermission[];
  /** The calling screen. The pick counts as cancelled once it has closed. */
  scope?: ScreenScope;
}

/**
 * An open picker covers the page. So a tap after this time means that it has closed, even if it never
 * answered.
 */
const LOCK_MS = 1000;
let lockedUntil = 0;

/** Runs a pick or save unless another one is running anywhere in the app. Never throws. */
export async function runGuardedPick(
  pick: () => Promise<PickedItem[]>,
  { maxCount = 1, permissions = [], scope }: PickGuard = {},
): Promise<PickResult> {
  if (performance.now() < lockedUntil) return { status: 'busy', items: [] };
  const hasLeft = () => scope !== undefined && !scope.isOpen;
  lockedUntil = performance.now() + LOCK_MS;
  try {
    const refusal = permissions.length ? await askFor(permissions) : undefined;
    if (hasLeft()) return { status: 'cancelled', items: [] };
    if (refusal) return { status: refusal, items: [] };
    const items = await pick();
    if (!items.length || hasLeft()) return { status: 'cancelled', items: [] };
    // Some file pickers ignore the limit.
    const surplus = items.length - maxCount;
    if (surplus > 0) showInfoToast(`最多还能选 ${maxCount} 个，多选的 ${surplus} 个未添加`);
    return { status: 'selected', items: items.slice(0, maxCount) };
  } catch (error) {
    return { status: error instanceof TapExpired ? 'tapExpired' : 'failed', items: [], error };
  } finally {
    lockedUntil = 0;
  }
}

/**
 * Requests permissions and returns why the pick cannot start. A denial that only the system settings can
 * change takes precedence.
 */
async function askFor(permissions: KelvaroPermission[]): Promise<PickStatus | undefined> {
  const states = [...(await requestPermissions(permissions)).values()];
  if (states.includes(KelvaroPermissionState.permanentlyDenied)) return 'permanentlyDenied';
  if (states.includes(KelvaroPermissionState.restricted)) return 'restricted';
  return states.every(isAllowed) ? undefined : 'permissionDenied';
}

interface AlbumOptions {
  maxCount?: number;
  /** The `assetId`s of pictures picked before, which are left out. */
  selectedAssetIds?: readonly string[];
  /** From 0 to 100. */
  imageQuality?: number;
  withVideos?: boolean;
}

/** Picks pictures from the album, and videos if requested. */
export async function openResourcePicker(
  scope: ScreenScope,
  { maxCount = 1, selectedAssetIds = [], imageQuality = 85, withVideos = false }: AlbumOptions = {},
): Promise<PickResult> {
  if (maxCount <= 0) throw new RangeError(`maxCount 必须大于 0：${maxCount}`);
  requireQuality(imageQuality);
  return runGuardedPick(
    () => pickFromAlbum({ maxCount, selectedIds: selectedAssetIds, quality: imageQuality, withVideos }),
    { maxCount, permissions: [KelvaroPermission.photos], scope },
  );
}

/** Picks one video from the album. */
export const pickVideo = (scope: ScreenScope) =>
  runGuardedPick(pickAlbumVideo, { permissions: [KelvaroPermission.photos], scope });

export async function capturePhoto(scope: ScreenScope, imageQuality = 85): Promise<PickResult> {
  requireQuality(imageQuality);
  const permissions = (await needsCameraPermission()) ? [KelvaroPermission.camera] : [];
  return runGuardedPick(() => takePhoto(imageQuality), { permissions, scope });
}

const MAX_VIDEO_SECONDS = 60;

export async function captureVideo(scope: ScreenScope): Promise<PickResult> {
  const { camera, microphone } = KelvaroPermission;
  const permissions = (await needsCameraPermission()) ? [camera, microphone] : [];
  return runGuardedPick(() => takeVideo(MAX_VIDEO_SECONDS), { permissions, scope });
}

/** Picks documents of these types, or any files. */
export const pickFiles = (scope: ScreenScope, maxCount = 1, types?: DocumentTypes) =>
  runGuardedPick(() => pickDocuments(maxCount, types), { maxCount, scope });

function requireQuality(quality: number) {
  if (quality < 0 || quality > 100) throw new RangeError(`imageQuality 必须在 0 到 100 之间：${quality}`);
}

/** Shows why nothing was picked. `label` names what was requested ("凭证图片"). */
export async function reportPickFailure({ status }: PickResult, label = '资源') {
  if (status === 'permissionDenied') showWarningToast(`请允许访问权限后再选择${label}`);
  else if (status === 'restricted') showWarningToast(`当前设备限制选择${label}`);
  else if (status === 'busy') showWarningToast('选择器正在使用中，请稍后重试');
  else if (status === 'tapExpired') showInfoToast(`已允许访问，请再点一次选择${label}`);
  else if (status === 'failed') showWarningToast(`${label}选择失败，请重试`);
  else if (status === 'permanentlyDenied') {
    const goes = await showConfirmDialog({
      title: '需要访问权限',
      message: `访问权限已被关闭，请前往系统设置开启后再选择${label}。`,
      confirmLabel: '去设置',
      cancelLabel: '暂不',
    });
    if (goes) await guideToAppSettings();
  }
}
