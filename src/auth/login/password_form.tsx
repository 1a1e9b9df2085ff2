import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import LockIcon from '~icons/ic/outline-lock';
import PersonIcon from '~icons/ic/outline-person';
import ShieldIcon from '~icons/ic/outline-shield';
import VisibleIcon from '~icons/ic/outline-visibility';
import HiddenIcon from '~icons/ic/outline-visibility-off';
import { accountText } from '../security_kit/phone';
import { LoginForm } from './login_form';
import type { LoginScreen } from './login_screen';

export const PasswordForm = observer(({ screen }: { screen: LoginScreen }) => {
  const { typed, needsCaptcha } = screen;
  return (
    <LoginForm screen={screen} title="账号密码登录" submitLabel="登 录">
      <FormInputField
        icon={<PersonIcon />}
        placeholder="账号 / 手机号"
        aria-label="账号 / 手机号"
        inputMode="tel"
        autoComplete="username"
        filter={accountText}
        action="next"
        value={typed.account}
        onChange={(account) => screen.type({ account })}
      />
      <PasswordField screen={screen} />
      {needsCaptcha && (
        <div className="flex items-center gap-10">
          <div className="min-w-0 grow">
            <FormInputField
              icon={<ShieldIcon />}
              placeholder="图形验证码"
              aria-label="图形验证码"
              inputMode="numeric"
              filter={digitsOnly}
              value={typed.captchaDigits}
              onChange={(captchaDigits) => screen.type({ captchaDigits })}
              onSubmit={screen.submit}
            />
          </div>
          <CaptchaPicture screen={screen} />
        </div>
      )}
    </LoginForm>
  );
});

const PasswordField = observer(({ screen }: { screen: LoginScreen }) => {
  const [isHidden, setHidden] = useState(true);
  const Eye = isHidden ? HiddenIcon : VisibleIcon;
  return (
    <FormInputField
      icon={<LockIcon />}
      placeholder="请输入密码"
      aria-label="请输入密码"
      autoComplete="current-password"
      obscure={isHidden}
      action={screen.needsCaptcha ? 'next' : 'done'}
      value={screen.typed.password}
      onChange={(password) => screen.type({ password })}
      onSubmit={screen.needsCaptcha ? undefined : screen.submit}
      trailing={
        <KeyboardKeepRegion>
          <Tappable
            label={isHidden ? '显示密码' : '隐藏密码'}
            className="tap text-tertiary"
            onTap={() => setHidden(!isHidden)}
          >
            <Eye className="size-19" />
          </Tappable>
        </KeyboardKeepRegion>
      }
    />
  );
});

const CaptchaPicture = observer(({ screen }: { screen: LoginScreen }) => (
  <KeyboardKeepRegion>
    <Tappable
      label="换一张图形验证码"
      className="tap h-36 w-96 shrink-0 rounded-[9px] border bg-surface text-11 font-bold text-accent"
      onTap={screen.loadCaptcha}
    >
      {screen.captcha.picture ? (
        <img src={screen.captcha.picture} alt="" className="size-full rounded-[8px]" />
      ) : (
        '点击获取'
      )}
    </Tappable>
  </KeyboardKeepRegion>
));
