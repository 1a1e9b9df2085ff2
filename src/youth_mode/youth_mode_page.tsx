import { observer } from 'mobx-react-lite';
import { SmsCodeField } from '@/auth/security_kit/security_fields';
import { SecurityFormCard, SecurityPageFrame } from '@/auth/security_kit/security_form';
import { formatMonthDayTime } from '@/core/values/times';
import { PrimaryActionButton, TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { youthMode } from './youth_mode';
import { YouthModeRulesCard, YouthModeStatusCard } from './youth_mode_cards';
import { YouthModeScreen } from './youth_mode_screen';

export const YouthModePage: PageView = observer(() => {
  const screen = useScreen((scope) => new YouthModeScreen(scope));
  const { status } = youthMode;
  if (!youthMode.hasStatus) {
    return (
      <SecurityPageFrame title="青少年模式">
        <AwaitedView loadingText="正在读取青少年模式状态" failure={screen.failure} onRetry={screen.load} />
      </SecurityPageFrame>
    );
  }
  return (
    <SecurityPageFrame title="青少年模式">
      <YouthModeStatusCard status={status} />
      <YouthModeRulesCard status={status} heading="开启后" />
      <ModeButton screen={screen} />
      {status.enabled && status.passwordSet && <ForgottenPassword screen={screen} />}
    </SecurityPageFrame>
  );
});

const ModeButton = observer(({ screen }: { screen: YouthModeScreen }) => {
  const { enabled, passwordSet, forced } = youthMode.status;
  if (!enabled) return <PrimaryActionButton label="开启青少年模式" onPressed={screen.turnOn} />;
  if (!passwordSet) return <PrimaryActionButton label="设置监护密码" onPressed={screen.turnOn} />;
  if (forced) return null;
  return <PrimaryActionButton label="关闭青少年模式" onPressed={screen.turnOff} />;
});

const ForgottenPassword = observer(({ screen }: { screen: YouthModeScreen }) => {
  const { resetEffectiveTime, resetCooldownHours, forced } = youthMode.status;
  if (resetEffectiveTime) {
    return (
      <p className="text-center text-12 text-secondary">
        监护密码重置申请中，{formatMonthDayTime(resetEffectiveTime)} 生效。期间输对一次监护密码即自动撤销。
      </p>
    );
  }
  if (!screen.isResetting) {
    return (
      <TextLinkButton
        label="忘记监护密码"
        onTap={screen.openReset}
        className="tap self-center px-8 py-6 text-13 text-accent"
      />
    );
  }
  const outcome = forced ? '' : '并关闭青少年模式';
  return (
    <SecurityFormCard
      title="忘记监护密码"
      description={`验证账号绑定手机号后进入 ${resetCooldownHours} 小时冷静期，期满自动清除监护密码${outcome}。`}
    >
      <SmsCodeField
        label="短信验证码"
        value={screen.smsCode}
        onChange={screen.setSmsCode}
        sender={screen.sender}
        onSend={screen.sendCode}
      />
      <div className="mt-14">
        <PrimaryActionButton label="申请重置" busy={screen.isRequesting} onPressed={screen.requestReset} />
      </div>
    </SecurityFormCard>
  );
});
