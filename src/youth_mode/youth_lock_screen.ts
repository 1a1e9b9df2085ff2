import { makeAutoObservable } from 'mobx';
import { SmsCodeSender } from '@/auth/security_kit/sms_code_sender';
import { formatMonthDayTime } from '@/core/values/times';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { mediumHaptic } from '@/ui_kit/theme/haptics';
import { PadMessage } from './pad_message';
import { youthMode } from './youth_mode';
import { sendYouthResetCode } from './youth_mode_api';

export class YouthLockScreen {
  /** The guardian has forgotten the password and verifies the bound phone instead. */
  isResetting = false;
  readonly message = new PadMessage();
  readonly sender: SmsCodeSender;

  constructor(scope: ScreenScope) {
    this.sender = new SmsCodeSender(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  showReset(shown: boolean) {
    this.isResetting = shown;
    this.message.tell('');
  }

  async unlock(password: string) {
    if (!(await this.message.guard(() => youthMode.unlock(password)))) return;
    mediumHaptic();
    showSuccessToast('已解锁，请合理安排使用时间');
  }

  sendCode() {
    return this.sender.send(async () => {
      if (!(await this.message.guard(sendYouthResetCode))) return undefined;
      this.message.tell('验证码已发送至账号绑定手机号');
      return ''; // the message is already shown, so no toast
    });
  }

  async requestReset(smsCode: string) {
    if (!(await this.message.guard(() => youthMode.requestReset(smsCode)))) return;
    this.isResetting = false;
    this.message.tell(`已申请重置，${formatMonthDayTime(youthMode.status.resetEffectiveTime)} 后生效`);
  }
}
