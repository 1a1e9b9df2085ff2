import { observer } from 'mobx-react-lite';
import { FundPasswordField, SmsCodeField } from '@/auth/security_kit/security_fields';
import { SecurityFormCard, SecurityPageFrame, SecuritySubmitBar } from '@/auth/security_kit/security_form';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { FundPasswordScreen } from './fund_password_screen';
import { codeDestinationText } from './phone_texts';

interface FundPasswordParams {
  /** The bound phone number that the caller knows. */
  phone: string;
  /** There is already a password. */
  fundPasswordSet: boolean;
}

/** Resolves with true once the password is saved. */
export const FundPasswordPage: PageView<FundPasswordParams, boolean> = observer(
  ({ phone, fundPasswordSet, close }) => {
    const screen = useScreen((scope) => new FundPasswordScreen(scope, phone.trim(), fundPasswordSet));
    const { typed } = screen;
    const title = fundPasswordSet ? '修改资金密码' : '设置资金密码';
    const save = async () => {
      if (await screen.save()) close(true);
    };
    if (screen.isVerifyingPhone) {
      return (
        <SecurityPageFrame title={title}>
          <LoadingView caption="正在核验绑定手机号" />
        </SecurityPageFrame>
      );
    }
    return (
      <SecurityPageFrame title={title}>
        <SecurityFormCard title={title} description={codeDestinationText(screen.phone, '新资金密码')}>
          <FundPasswordField
            label="新资金密码"
            placeholder="请输入 6 位数字"
            value={typed.password}
            onChange={(password) => screen.type({ password })}
          />
          <FundPasswordField
            label="确认资金密码"
            placeholder="请再次输入 6 位数字"
            value={typed.confirmation}
            onChange={(confirmation) => screen.type({ confirmation })}
          />
          <SmsCodeField
            label="短信验证码"
            value={typed.smsCode}
            onChange={(smsCode) => screen.type({ smsCode })}
            sender={screen.codeSender}
            onSend={screen.sendCode}
          />
        </SecurityFormCard>
        <SecuritySubmitBar
          label={fundPasswordSet ? '确认修改' : '确认设置'}
          busy={screen.isSaving}
          onSubmit={save}
        />
      </SecurityPageFrame>
    );
  },
);
