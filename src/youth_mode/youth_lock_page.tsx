import { observer } from 'mobx-react-lite';
import { formatMonthDayTime } from '@/core/values/times';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { PinPad } from '@/ui_kit/prompts/pin_pad';
import { useScreen } from '@/ui_kit/screen_model';
import SleepIcon from '~icons/ic/round-bedtime';
import TimerIcon from '~icons/ic/round-timer';
import { YouthLockScreen } from './youth_lock_screen';
import { youthMode } from './youth_mode';
import type { YouthModeStatus } from './youth_mode_status';
import { YouthPasswordPad } from './youth_password_pad';

function explain({ lockReason, curfewStart, curfewEnd, dailyMinutes }: YouthModeStatus) {
  if (lockReason === 'curfew') {
    return {
      icon: SleepIcon,
      title: '现在是休息时间',
      text: `青少年模式下 ${curfewStart}–${curfewEnd} 无法使用Tavrel，早点休息吧`,
    };
  }
  return {
    icon: TimerIcon,
    title: '今日使用时长已达上限',
    text: `青少年模式每天可使用 ${dailyMinutes} 分钟，明天再来吧`,
  };
}

/** Covers the app until the curfew or the daily limit ends, or a guardian unlocks it. */
const YouthLockPage = observer(() => {
  const lock = useScreen((scope) => new YouthLockScreen(scope));
  const { status } = youthMode;
  const { icon: Drawing, title, text } = explain(status);
  return (
    <div className="scroll-y absolute inset-0 bg-page-background pt-safe pb-safe">
      <div className="flex min-h-full flex-col items-center justify-center px-24 py-24 text-center">
        <span className="flex size-72 shrink-0 items-center justify-center rounded-full bg-brand-gradient text-white">
          <Drawing className="size-36" />
        </span>
        <h1 className="mt-18 text-19 font-black">{title}</h1>
        <p className="mt-8 text-13 text-secondary">{text}</p>
        {status.resetEffectiveTime && (
          <p className="mt-8 text-13 text-secondary">
            监护密码重置申请中，{formatMonthDayTime(status.resetEffectiveTime)} 生效
          </p>
        )}
        <div className="mt-28 w-full">
          <UnlockForm lock={lock} />
        </div>
      </div>
    </div>
  );
});
export default YouthLockPage;

const UnlockForm = observer(({ lock }: { lock: YouthLockScreen }) => {
  const { passwordSet, resetEffectiveTime } = youthMode.status;
  if (!passwordSet) return <p className="text-13 text-secondary">尚未设置监护密码，暂时无法解锁</p>;
  if (lock.isResetting) return <ResetForm lock={lock} />;
  return (
    <>
      <p className="mb-14 text-13 text-secondary">如需继续使用，请家长输入 4 位监护密码</p>
      <div data-testid="minor-unlock-pad">
        <YouthPasswordPad message={lock.message} onCompleted={lock.unlock} />
      </div>
      {!resetEffectiveTime && (
        <TextLinkButton label="忘记监护密码" onTap={() => lock.showReset(true)} className={LINK} />
      )}
    </>
  );
});

const LINK = 'tap mt-10 px-8 py-6 text-13 text-accent';

const ResetForm = observer(({ lock }: { lock: YouthLockScreen }) => (
  <>
    <p className="text-13 text-secondary">验证账号绑定手机号后进入冷静期，期满自动清除监护密码</p>
    <p className="my-10 flex min-h-32 items-center justify-center text-13 text-secondary tabular-nums">
      <SendLink lock={lock} />
    </p>
    <div data-testid="minor-reset-pad">
      <PinPad
        length={6}
        message={lock.message.text}
        messageIsError={lock.message.isError}
        onCompleted={lock.requestReset}
      />
    </div>
    <TextLinkButton label="返回输入监护密码" onTap={() => lock.showReset(false)} className={LINK} />
  </>
));

const SendLink = observer(({ lock }: { lock: YouthLockScreen }) => {
  const { isSending, countdown } = lock.sender;
  if (isSending) return '发送中…';
  if (countdown) return `${countdown}s 后可重新发送`;
  return <TextLinkButton label="发送验证码" onTap={lock.sendCode} className="tap px-8 text-13 text-accent" />;
});
