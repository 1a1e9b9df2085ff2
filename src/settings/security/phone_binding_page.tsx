import { observer } from 'mobx-react-lite';
import { maskPhone, phoneDigits } from '@/auth/security_kit/phone';
import { PasswordField, SecurityField, SmsCodeField } from '@/auth/security_kit/security_fields';
import { SecurityFormCard, SecurityPageFrame, SecuritySubmitBar } from '@/auth/security_kit/security_form';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import PhoneIcon from '~icons/ic/outline-phone-android';
import { PhoneBindingScreen } from './phone_binding_screen';

const TEXTS = {
  change: { title: '修改手机号', card: '验证并修改手机号', submit: '确认修改' },
  bind: { title: '绑定手机号', card: '绑定手机号', submit: '确认绑定' },
};

/** `phone` is the bound phone, "" if there is none. */
export const PhoneBindingPage: PageView<{ phone: string }> = observer(({ phone }) => {
  const screen = useScreen((scope) => new PhoneBindingScreen(scope, phone.trim()));
  const { currentPhone, typed } = screen;
  const texts = currentPhone ? TEXTS.change : TEXTS.bind;
  if (!screen.verifyMode) {
    return (
      <SecurityPageFrame title={texts.title}>
        <AwaitedView
          loadingText="正在加载验证策略"
          failure={screen.scope.failure('policy')}
          onRetry={screen.load}
        />
      </SecurityPageFrame>
    );
  }
  return (
    <SecurityPageFrame title={texts.title}>
      <SecurityFormCard
        title={texts.card}
        description={
          currentPhone ? `当前手机号：${maskPhone(currentPhone)}` : '绑定后可用于登录和账号安全验证。'
        }
      >
        <SecurityField
          label="新手机号"
          icon={<PhoneIcon />}
          placeholder="请输入 11 位新手机号"
          inputMode="tel"
          autoComplete="tel-national"
          filter={phoneDigits}
          maxLength={11}
          value={typed.newPhone}
          onChange={(newPhone) => screen.type({ newPhone })}
        />
        <SmsCodeField
          label="新手机号验证码"
          value={typed.newPhoneCode}
          onChange={(newPhoneCode) => screen.type({ newPhoneCode })}
          sender={screen.newPhoneSender}
          onSend={screen.sendNewPhoneCode}
        />
        {currentPhone && (
          <SmsCodeField
            label="当前手机号验证码"
            value={typed.currentPhoneCode}
            onChange={(currentPhoneCode) => screen.type({ currentPhoneCode })}
            sender={screen.currentPhoneSender}
            onSend={screen.sendCurrentPhoneCode}
          />
        )}
        {screen.asksLoginPassword && (
          <PasswordField
            label="登录密码"
            placeholder="按安全策略验证登录密码"
            autoComplete="current-password"
            value={typed.loginPassword}
            onChange={(loginPassword) => screen.type({ loginPassword })}
          />
        )}
      </SecurityFormCard>
      <SecuritySubmitBar label={texts.submit} busy={screen.isSaving} onSubmit={screen.save} />
    </SecurityPageFrame>
  );
});
