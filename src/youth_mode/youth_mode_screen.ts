import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { SmsCodeSender } from '@/auth/security_kit/sms_code_sender';
import { formatMonthDayTime } from '@/core/values/times';
import { push } from '@/ui_kit/navigation';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { youthMode } from './youth_mode';
import { sendYouthResetCode } from './youth_mode_api';
import { openYouthModeOffSheet } from './youth_mode_off_sheet';

export class YouthModeScreen {
  /** The guardian has forgotten the password and verifies the bound phone instead. */
  isResetting = false;
  smsCode = '';
  readonly sender: SmsCodeSender;

  constructor(private readonly scope: ScreenScope) {
    this.sender = new SmsCodeSender(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get failure() {
    return this.scope.failure('load');
  }

  get isRequesting() {
    return this.scope.isBusy('reset');
  }

  load() {
    return this.scope.latest('load', youthMode.refresh);
  }

  async turnOn() {
    if (await push(pages.youthPassword)) showSuccessToast('青少年模式已开启');
  }

  async turnOff() {
    if (await openYouthModeOffSheet()) showSuccessToast('青少年模式已关闭');
  }

  openReset() {
    this.isResetting = true;
  }

  setSmsCode(code: string) {
    this.smsCode = code;
  }

  sendCode() {
    return this.sender.send(async () => {
      await sendYouthResetCode();
      return '短信验证码已发送至绑定手机号';
    });
  }

  requestReset() {
    const code = this.smsCode.trim();
    if (!code) {
      showWarningToast('请输入短信验证码');
      return;
    }
    const request = async () => {
      await youthMode.requestReset(code);
      this.smsCode = '';
      this.isResetting = false;
    };
    return this.scope.act('reset', request, {
      done: () => `已申请重置，${formatMonthDayTime(youthMode.status.resetEffectiveTime)} 后生效`,
    });
  }
}
