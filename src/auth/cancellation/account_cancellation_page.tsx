import { observer } from 'mobx-react-lite';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { SecurityPageFrame } from '../security_kit/security_form';
import { AccountCancellationScreen } from './account_cancellation_screen';
import {
  CancellationForm,
  CancellationPendingCard,
  CancellationResultCard,
  CancellationWarning,
} from './cancellation_cards';

export const AccountCancellationPage: PageView = observer(() => {
  const screen = useScreen((scope) => new AccountCancellationScreen(scope));
  return (
    <SecurityPageFrame title="注销账户" subtitle="申请、审核与撤销">
      {screen.request ? (
        <CancellationCards screen={screen} />
      ) : (
        <AwaitedView failure={screen.scope.failure('request')} onRetry={screen.load} />
      )}
    </SecurityPageFrame>
  );
});

const CancellationCards = observer(({ screen }: { screen: AccountCancellationScreen }) => (
  <>
    <CancellationWarning />
    {screen.isInReview ? <CancellationPendingCard screen={screen} /> : <CancellationForm screen={screen} />}
    {screen.pastRequest && <CancellationResultCard request={screen.pastRequest} />}
  </>
));
