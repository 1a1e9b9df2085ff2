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
import { markPlace, page, push } from '@/ui_kit/navigation';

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
  /** The text of the scanned code, or "". */
  text: string;
}

const without = (status: KelvaroQrScanStatus): ScanResult => ({ status, text: '' });

/** Not a named page, so that a reload does not reopen it: its caller would be gone. */
const qrScanner = page(() => import('./qr_scanner_page').then((m) => m.QrScannerPage));

let isScanning = false;

/** Lets the user scan one code. Other calls count as cancelled meanwhile. */
export async function scanQrCode(): Promise<ScanResult> {
  if (isScanning) return without(cancelled);
  isScanning = true;
  try {
    return await (platformName() === 'ohos' ? scanWithSystem() : scanWithCamera());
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

async function scanWithCamera(): Promise<ScanResult> {
  const isStillHere = markPlace();
  const refusal = await askForCamera();
  if (!isStillHere()) return without(cancelled);
  const text = await push(qrScanner);
  return text || !refusal ? resultOf(text ?? '') : without(refusal);
}

/** The reason why the camera is unavailable. The scanner still reads pictures from the album. */
async function askForCamera(): Promise<KelvaroQrScanStatus | undefined> {
  const { camera } = KelvaroPermission;
  if (!(await hasCamera()) || isAllowed(await checkPermission(camera))) return undefined;
  const state = (await requestPermissions([camera])).get(camera);
  if (state && isAllowed(state)) return undefined;
  return state === KelvaroPermissionState.permanentlyDenied ? permanentlyDenied : permissionDenied;
}
