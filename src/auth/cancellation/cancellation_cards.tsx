import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import ShieldIcon from '~icons/ic/outline-shield';
import WaitingIcon from '~icons/ic/round-hourglass-top';
import { SendCodeButton } from '../security_kit/send_code_button';
import type { AccountCancellationScreen } from './account_cancellation_screen';
import { AccountCancelState, type CancellationRequest } from './cancellation_request';

export const CancellationWarning = () => (
  <p className="rounded-16 border border-danger/22 bg-danger/10 p-14 text-13 text-secondary">
    注销是不可逆操作。请先处理账号内订单、权益与重要资料。提交仅代表进入审核，不代表账号已立即注销。
  </p>
);

const Card = ({ children }: { children: ReactNode }) => (
  <section className="flex flex-col gap-12 rounded-16 bg-surface p-14 shadow-card">{children}</section>
);

const CardTitle = ({ children }: { children: ReactNode }) => (
  <h2 className="text-16 font-black">{children}</h2>
);

export const CancellationForm = observer(({ screen }: { screen: AccountCancellationScreen }) => {
  const { typed, type, codeSender } = screen;
  return (
    <Card>
      <CardTitle>注销原因</CardTitle>
      <TextArea
        aria-label="注销原因"
        placeholder="告诉我们原因，帮助持续改进（选填）"
        maxLength={500}
        minLines={3}
        maxLines={6}
        value={typed.reason}
        onChange={(reason) => type({ reason })}
      />
      <div className="mt-4">
        <CardTitle>最后验证绑定手机</CardTitle>
        <p className="mt-4 text-12 text-secondary">{screen.maskedPhone} · 验证码 5 分钟内有效</p>
      </div>
      <FormInputField
        icon={<ShieldIcon />}
        aria-label="短信验证码"
        placeholder="短信验证码"
        inputMode="numeric"
        autoComplete="one-time-code"
        filter={digitsOnly}
        maxLength={6}
        value={typed.smsCode}
        onChange={(smsCode) => type({ smsCode })}
        trailing={
          <SendCodeButton
            sender={codeSender}
            onSend={screen.sendCode}
            label="获取验证码"
            sendingLabel="获取验证码"
          />
        }
      />
      <PrimaryActionButton label="提交注销申请" danger busy={screen.isBusy} onPressed={screen.submit} />
    </Card>
  );
});

export const CancellationPendingCard = observer(({ screen }: { screen: AccountCancellationScreen }) => (
  <Card>
    <div className="flex flex-col items-center gap-8 pt-10 pb-4 text-center">
      <WaitingIcon className="size-40 text-accent" />
      <CardTitle>注销申请审核中</CardTitle>
      <p className="text-12 text-secondary">账号目前仍可正常使用，审核结果将以服务通知为准。</p>
    </div>
    <PrimaryActionButton label="撤销申请" busy={screen.isBusy} onPressed={screen.withdraw} />
  </Card>
));

const RESULT_TITLES: Partial<Record<AccountCancelState, string>> = {
  [AccountCancelState.approved]: '申请已通过',
  [AccountCancelState.rejected]: '申请未通过',
  [AccountCancelState.withdrawn]: '申请已撤销',
};

export const CancellationResultCard = ({ request }: { request: CancellationRequest }) => (
  <Card>
    <CardTitle>{RESULT_TITLES[request.status] ?? '申请状态更新'}</CardTitle>
    {request.auditNote && <p className="-mt-4 text-13 text-secondary">{request.auditNote}</p>}
  </Card>
);
