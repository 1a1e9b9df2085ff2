import { openAppLink, parseAppLink } from '@/app/navigation/deep_links';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import { guideToAppSettings } from '@/ui_kit/prompts/app_settings';
import CameraIcon from '~icons/ic/round-photo-camera';
import { KelvaroQrScanStatus, scanQrCode } from './scan_qr_code';

const { failed, permanentlyDenied, permissionDenied, scanned } = KelvaroQrScanStatus;

/** For the scan buttons of the main tabs: scans a code and opens its target. */
export async function handleHomeScan() {
  const { status, text } = await scanQrCode();
  if (status === scanned) openScanned(text);
  else if (status === permissionDenied) showInfoToast('需要相机权限才能扫码');
  else if (status === permanentlyDenied) await leadToSettings();
  else if (status === failed) showInfoToast('扫码失败，请稍后重试');
}

function openScanned(text: string) {
  const link = parseAppLink(text);
  if (link) void openAppLink(link);
  else if (isInvitation(text)) void explainInvitation();
  else showInfoToast('暂不支持的二维码');
}

const isInvitation = (text: string) => Boolean(URL.parse(text)?.searchParams.get('inviteCode')?.trim());

const explainInvitation = () =>
  showConfirmDialog({
    title: '推荐官邀请码',
    message:
      '这是邀请新用户注册的二维码。你已经是Tavrel用户，无需重复注册；可以把它分享给还没有账号的朋友，用手机浏览器或微信扫码完成注册。',
    confirmLabel: '知道了',
    showCancel: false,
  });

async function leadToSettings() {
  const goes = await showConfirmDialog({
    title: '需要相机权限',
    message: '请在系统设置中允许Tavrel使用相机，以便扫描二维码',
    confirmLabel: '去设置',
    cancelLabel: '取消',
    icon: CameraIcon,
  });
  if (goes) await guideToAppSettings();
}
