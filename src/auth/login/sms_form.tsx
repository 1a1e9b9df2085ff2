/*
 * Renders the phone and code fields of SMS login inside the shared LoginForm. The form keeps no
 * state of its own: both fields show values from screen.typed and report edits through
 * screen.type, and submitting the code field calls screen.submit. Requesting a code is left to
 * SendCodeButton, which gets its sender and its handler from the same screen.
 */
import { observer } from 'mobx-react-lite';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import PhoneIcon from '~icons/ic/outline-phone-android';
import ShieldIcon from '~icons/ic/outline-shield';
import { phoneDigits } from '../security_kit/phone';
import { SendCodeButton } from '../security_kit/send_code_button';
import { LoginForm } from './login_form';
import type { LoginScreen } from './login_screen';

export const SmsForm = observer(({ screen }: { screen: LoginScreen }) => {
  // Both must be read during rendering, because observer repeats the render only for observables
  // read there.
  const { typed, registrationAllowed } = screen;
  return (
    <LoginForm
      screen={screen}
      title={registrationAllowed ? '手机验证码登录/注册' : '手机验证码登录'}
      submitLabel={registrationAllowed ? '登录/注册' : '登录'}
    >
      <FormInputField
        icon={<PhoneIcon />}
        placeholder="请输入手机号"
        aria-label="请输入手机号"
        inputMode="tel"
        autoComplete="tel-national"
        filter={phoneDigits}
        action="next"
        value={typed.phone}
        onChange={(phone) => screen.type({ phone })}
      />
      <FormInputField
        icon={<ShieldIcon />}
        placeholder="短信验证码"
        aria-label="短信验证码"
        inputMode="numeric"
        autoComplete="one-time-code"
        value={typed.smsCode}
        onChange={(smsCode) => screen.type({ smsCode })}
        onSubmit={screen.submit}
        trailing={
          <SendCodeButton
            sender={screen.codeSender}
            onSend={screen.sendCode}
            label="获取验证码"
            sendingLabel="发送中"
          />
        }
      />
    </LoginForm>
  );
});
