import { observer } from 'mobx-react-lite';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { type PageView, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import CancelledIcon from '~icons/ic/round-block';
import CompletedIcon from '~icons/ic/round-check-circle-outline';
import DesktopIcon from '~icons/ic/round-desktop-windows';
import ExpiredIcon from '~icons/ic/round-timer-off';
import { isPending, ScanLoginState } from './scan_login_request';
import { ScanLoginScreen } from './scan_login_screen';

const { confirmed, consumed, cancelled, expired, created, unknown } = ScanLoginState;

/** Confirms a desktop login by QR code. Closes with true if it was confirmed. */
export const ScanLoginConfirmPage: PageView<{ code: string }, boolean> = observer(({ code, close }) => {
  const screen = useScreen((scope) => new ScanLoginScreen(scope, code, close));
  useBack(screen.cancel);
  return (
    <PageFrame title="登录确认" onBack={screen.leave}>
      <Content screen={screen} />
    </PageFrame>
  );
});

const Content = observer(({ screen }: { screen: ScanLoginScreen }) => {
  const { request, isLoading, scope, load, leave } = screen;
  if (isLoading || !request) {
    return <AwaitedView failure={scope.failure('request')} failureTitle="无法获取登录请求" onRetry={load} />;
  }
  if (isPending(request)) return <Question screen={screen} clientName={request.clientName} />;
  return <EmptyStateView {...OUTCOMES[request.status]} actionLabel="我知道了" onAction={leave} />;
});

const Question = observer(({ screen, clientName }: { screen: ScanLoginScreen; clientName: string }) => (
  <div className="flex h-full flex-col px-16 pb-safe">
    <div className="flex grow flex-col items-center justify-center text-center">
      <span className="flex size-88 items-center justify-center rounded-28 bg-accent-tint text-accent">
        <DesktopIcon className="size-44" />
      </span>
      <h2 className="mt-24 text-19 font-black">Tavrel桌面端登录确认</h2>
      <p className="mt-10 text-14 wrap-anywhere text-secondary">
        {clientName || 'Tavrel桌面端'} 正在请求登录你的账号
      </p>
      <p className="mt-4 text-12 text-secondary">如非本人操作，请点击取消</p>
    </div>
    <div className="flex flex-col gap-10 pb-12">
      <PrimaryActionButton label="确认登录" busy={screen.isConfirming} onPressed={screen.confirm} />
      <PrimaryActionButton label="取消" primary={false} onPressed={screen.cancel} />
    </div>
  </div>
));

interface Outcome {
  icon: Icon;
  title: string;
  description: string;
}

const COMPLETED: Outcome = {
  icon: CompletedIcon,
  title: '该登录请求已完成',
  description: '如需再次登录，请在桌面端刷新二维码',
};
const EXPIRED: Outcome = {
  icon: ExpiredIcon,
  title: '二维码已过期',
  description: '请在桌面端刷新二维码后重新扫码',
};

/** The reason why a request can no longer be confirmed. One that is still open has expired. */
const OUTCOMES: Record<ScanLoginState, Outcome> = {
  [confirmed]: COMPLETED,
  [consumed]: COMPLETED,
  [cancelled]: {
    icon: CancelledIcon,
    title: '该登录请求已取消',
    description: '请在桌面端刷新二维码后重新扫码',
  },
  [expired]: EXPIRED,
  [unknown]: EXPIRED,
  [created]: EXPIRED,
};
