import { activeAccountId } from '@/core/storage/cache_store';
import { defineEnum, type EnumMember } from '@/core/values/enums';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { callHost } from '@/platform/host_channels';
import {
  checkPermission,
  isAllowed,
  KelvaroPermission,
  KelvaroPermissionState,
  requestPermissions,
} from '@/platform/permissions';
import { hasCamera } from '@/platform/scanner';
import { page, push } from '@/ui_kit/navigation';

export const KelvaroQrScanStatus = defineEnum('KelvaroQrScanStatus', [
  'cancelled',
  'failed',
  'permanentlyDenied',
  'permissionDenied',
  'scanned',
]);
export type KelvaroQrScanStatus = EnumMember<typeof KelvaroQrScanStatus>;

const { cancelled, failed, permanentlyDenied, permissionDenied, scanned } = KelvaroQrScanStatus;

interface ScanResult {
  status: KelvaroQrScanStatus;
  /** What a scanned code says, else "". */
  text: string;
}

const without = (status: KelvaroQrScanStatus): ScanResult => ({ status, text: '' });

/** In no table, so that it does not come back after a reload, when nobody waits for its answer any more. */
const qrScanner = page(() => import('./qr_scanner_page').then((m) => m.QrScannerPage));

let isScanning = false;

/** Has the user scan one code. While that goes on, every other request counts as cancelled. */
export async function scanQrCode(): Promise<ScanResult> {
  if (isScanning) return without(cancelled);
  isScanning = true;
  const accountId = activeAccountId();
  const hasLeft = () => activeAccountId() !== accountId;
  try {
    const result = platformName() === 'ohos' ? await scanWithSystem() : await scanWithCamera(hasLeft);
    return hasLeft() ? without(cancelled) : result;
  } finally {
    isScanning = false;
  }
}

const resultOf = (text: string): ScanResult => (text ? { status: scanned, text } : without(cancelled));

async function scanWithSystem(): Promise<ScanResult> {
  try {
    return resultOf(textOf(await callHost('quintor/ohos_permissions', 'scanCode')));
  } catch {
    return without(failed);
  }
}

async function scanWithCamera(hasLeft: () => boolean): Promise<ScanResult> {
  const refusal = await askForCamera();
  if (hasLeft()) return without(cancelled);
  const text = await push(qrScanner);
  return text || !refusal ? resultOf(text ?? '') : without(refusal);
}

/** Why the camera may not be used. The scanner says so too, and still reads pictures. */
async function askForCamera(): Promise<KelvaroQrScanStatus | undefined> {
  const { camera } = KelvaroPermission;
  if (!(await hasCamera()) || isAllowed(await checkPermission(camera))) return undefined;
  const state = (await requestPermissions([camera])).get(camera);
  if (state && isAllowed(state)) return undefined;
  return state === KelvaroPermissionState.permanentlyDenied ? permanentlyDenied : permissionDenied;
}
