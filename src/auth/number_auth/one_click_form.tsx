/*
 * Shows the state of one-tap login above links to the SMS and password forms. The upper part is
 * one of three views, chosen by network and carrier status; the lower part with the links and the
 * agreement stays the same. NumberLogin holds the state, and the views call its start and check.
 * The markup is also a template: ui_config finds parts by their data attributes, measures and
 * captures them, and the carrier's page is laid out from the result.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { networkMonitor } from '@/core/network';
import { GradientPrimaryButton, TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import PasswordIcon from '~icons/ic/outline-lock';
import UnavailableIcon from '~icons/ic/outline-no-sim';
import SmsIcon from '~icons/ic/outline-sms';
import CarrierIcon from '~icons/ic/outline-verified-user';
import OfflineIcon from '~icons/ic/outline-wifi-off';
import { AgreementLine } from '../login/agreement_line';
import type { LoginScreen } from '../login/login_screen';
import { handleNetworkGuidance } from '../login/network_guidance';

/** The first form: one-tap login, with links to the other two. */
export const OneClickForm = observer(({ screen }: { screen: LoginScreen }) => {
  const { isChecking, isRunning, isAvailable, carrier } = screen.numberLogin;
  const isOnline = networkMonitor.availability === 'online';
  // The carrier's page has its own agreement line.
  const isCarrierNear = isOnline && (isAvailable ? isRunning : isChecking);
  // Being offline wins over any carrier status. Online, a running check already shows the
  // own-number view, so the layout does not jump if the check succeeds; the notice appears only
  // once it has failed.
  let status = <Offline screen={screen} />;
  if (isOnline)
    status = isAvailable || isChecking ? <OwnNumber screen={screen} /> : <NoNumber screen={screen} />;
  // The agreement is hidden with "invisible" because it must keep its place: without a measurable
  // frame the carrier's page cannot be described. The substitute carrier name is used only while
  // the line is hidden.
  return (
    <div className="no-scrollbar flex size-full flex-col scroll-y px-(--side)">
      <div className="flex min-h-fit flex-52 flex-col items-center justify-center text-center">{status}</div>
      <div className="flex min-h-fit flex-27 flex-col items-center justify-center">
        <OtherMethods screen={screen} />
      </div>
      <div data-testid="numberAuthAgreement" className={`self-center ${isCarrierNear ? 'invisible' : ''}`}>
        <AgreementLine
          accepted={screen.isAgreed}
          onChange={screen.agree}
          carrier={carrier.carrier || (isCarrierNear ? '中国移动' : undefined)}
        />
      </div>
    </div>
  );
});

/**
 * The one view that contains numberAuthNumber and numberAuthLoginButton. Both are required for the
 * carrier's page, while a missing numberAuthCarrier just leaves out one picture.
 */
const OwnNumber = observer(({ screen }: { screen: LoginScreen }) => {
  const { carrier, isChecking, isRunning, isSigningIn, buttonLabel, start } = screen.numberLogin;
  let title = isChecking || isRunning ? '正在获取本机号码' : '使用本机号码登录';
  // Must come last: signing in happens inside the "number" job, so isRunning is still true then
  // and would keep the other title.
  if (isSigningIn) title = '正在登录';
  return (
    <>
      {carrier.carrier && (
        <p
          data-testid="numberAuthCarrier"
          className="mb-[calc(14px*var(--compact))] flex items-center gap-4 text-13 font-medium text-secondary"
        >
          <CarrierIcon className="size-13" />
          认证服务由{carrier.carrier}提供
        </p>
      )}
      <h2
        data-testid="numberAuthNumber"
        className="mb-[calc(20px*var(--compact))] w-full text-[1.75rem] leading-[1.3] font-black"
      >
        {title}
      </h2>
      <div data-testid="numberAuthLoginButton" className="w-full">
        <GradientPrimaryButton
          label={buttonLabel}
          busy={screen.isSubmitting || isRunning || isChecking}
          onPressed={start}
        />
      </div>
    </>
  );
});

/**
 * The retry link depends on a reason. With "移动数据未开启…" the user can act and check again; with an
 * empty reason, as when the backend has disabled one-tap login, only the other methods are named.
 */
const NoNumber = observer(({ screen }: { screen: LoginScreen }) => {
  const { reason, check } = screen.numberLogin;
  const smsMethod = screen.registrationAllowed ? '手机号验证码登录/注册' : '手机号验证码登录';
  return (
    <Notice
      icon={UnavailableIcon}
      title="暂不支持本机号码一键登录"
      text={reason || `当前可使用${smsMethod}或账号密码登录`}
    >
      {reason && (
        <TextLinkButton
          label="重新检测"
          onTap={check}
          className="tap mt-[calc(6px*var(--compact))] px-8 py-3 text-13 text-accent"
        />
      )}
    </Notice>
  );
});

/**
 * The label follows the registration setting, so the text may end in "一键登录" or "一键登录/注册".
 */
const Offline = observer(({ screen }: { screen: LoginScreen }) => (
  <Notice
    icon={OfflineIcon}
    title="网络未连接"
    text={`连接网络后可使用本机号码${screen.numberLogin.buttonLabel}`}
  >
    <div className="mt-18 w-full">
      <GradientPrimaryButton label="连接网络" onPressed={handleNetworkGuidance} />
    </div>
  </Notice>
));

interface NoticeProps {
  icon: Icon;
  title: string;
  text: string;
  children: ReactNode;
}

/**
 * The icon is renamed because JSX takes a lower-case tag for an HTML element.
 */
const Notice = ({ icon: Drawing, title, text, children }: NoticeProps) => (
  <>
    <Drawing className="size-30 text-tertiary" />
    <h2 className="mt-[calc(10px*var(--compact))] text-22 font-bold">{title}</h2>
    <p className="mt-[calc(8px*var(--compact))] text-13 text-secondary">{text}</p>
    {children}
  </>
);

/**
 * Needs no observer, since the screen is used only in the tap handlers.
 */
const OtherMethods = ({ screen }: { screen: LoginScreen }) => (
  <>
    <div
      data-testid="numberAuthDivider"
      className="flex w-full items-center gap-12 text-11 text-tertiary before:grow before:border-t after:grow after:border-t"
    >
      其他方式
    </div>
    <div className="mt-20 flex gap-36">
      <Method
        icon={SmsIcon}
        label="验证码登录"
        color="text-accent"
        action="switch"
        onTap={() => screen.open('sms')}
      />
      <Method
        icon={PasswordIcon}
        label="账号密码登录"
        color="text-primary"
        action="password"
        onTap={() => screen.open('password')}
      />
    </div>
  </>
);

interface MethodProps {
  icon: Icon;
  label: string;
  /**
   * A text colour class. Border and background use the current colour, so this one class tints the
   * whole circle.
   */
  color: string;
  /** The action that the carrier's page returns for this button. */
  action: string;
  onTap: () => void;
}

/**
 * The attribute marks the button for capture. On the carrier's page a tap on the picture returns
 * the action, and NumberLogin.follow must know it: "switch" opens the SMS form and "password" the
 * password form, just as onTap does here.
 */
const Method = ({ icon: Drawing, label, color, action, onTap }: MethodProps) => (
  <Tappable
    data-number-auth-action={action}
    onTap={onTap}
    className="flex min-w-96 flex-col items-center gap-6"
  >
    <span
      className={`flex size-48 items-center justify-center rounded-full border border-current/30 bg-current/12 ${color}`}
    >
      <Drawing className="size-23" />
    </span>
    <span className="line-clamp-2 text-13 font-semibold text-secondary">{label}</span>
  </Tappable>
);
