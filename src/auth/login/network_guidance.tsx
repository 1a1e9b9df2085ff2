import { networkMonitor } from '@/core/network';
import { openAppSettings } from '@/platform/permissions';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { DialogActions } from '@/ui_kit/overlays/dialog_button';
import { DialogCard, DialogHead } from '@/ui_kit/overlays/dialog_frame';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import OfflineIcon from '~icons/ic/round-wifi-off';

type Answer = 'retry' | 'openSettings';

const NetworkGuidance: PageView<object, Answer> = ({ close }) => (
  <DialogCard>
    <DialogHead
      icon={OfflineIcon}
      title="需要连接网络"
      message="一键登录和其他登录方式都需要网络。请检查无线局域网、蜂窝数据或应用的网络访问权限。"
    />
    <div className="mt-20">
      <DialogActions
        cancelLabel="重新检测"
        confirmLabel="前往系统设置"
        onCancel={() => close('retry')}
        onConfirm={() => close('openSettings')}
      />
    </div>
    <div className="mt-8 text-center">
      <TextLinkButton label="稍后处理" onTap={close} className="tap px-12 py-6 text-13 text-secondary" />
    </div>
  </DialogCard>
);

const networkGuidance = page(() => NetworkGuidance, 'dialog');

/** Explains how to get online. */
export async function handleNetworkGuidance() {
  const answer = await push(networkGuidance);
  if (answer === 'openSettings' && !(await openAppSettings())) {
    showWarningToast('无法打开系统设置，请手动检查网络权限');
  }
  if (answer === 'retry' && networkMonitor.checkConnectivity() === 'offline') {
    showWarningToast('仍未连接网络，请检查系统网络设置');
  }
}
