import { observer } from 'mobx-react-lite';
import { PasswordField, SmsCodeField } from '@/auth/security_kit/security_fields';
import { SecurityFormCard, SecurityPageFrame, SecuritySubmitBar } from '@/auth/security_kit/security_form';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { LoginPasswordScreen } from './login_password_screen';
import { codeDestinationText } from './phone_texts';

/** `phone` is the bound phone, "" if there is none. */
export const LoginPasswordPage: PageView<{ phone: string }> = observer(({ phone }) => {
  const screen = useScreen((scope) => new LoginPasswordScreen(scope, phone));
  const { typed } = screen;
  return (
    <SecurityPageFrame title="设置或修改登录密码">
      <SecurityFormCard title="验证绑定手机号" description={codeDestinationText(phone, '新密码')}>
        <SmsCodeField
          label="短信验证码"
          value={typed.smsCode}
          onChange={(smsCode) => screen.type({ smsCode })}
          sender={screen.codeSender}
          onSend={screen.sendCode}
        />
        <PasswordField
          label="新密码"
          placeholder="请输入 6-32 位新密码"
          autoComplete="new-password"
          value={typed.password}
          onChange={(password) => screen.type({ password })}
        />
        <PasswordField
          label="确认新密码"
          placeholder="请再次输入新密码"
          autoComplete="new-password"
          value={typed.confirmation}
          onChange={(confirmation) => screen.type({ confirmation })}
        />
      </SecurityFormCard>
      <SecuritySubmitBar label="确认设置" busy={screen.isSaving} onSubmit={screen.save} />
    </SecurityPageFrame>
  );
});
