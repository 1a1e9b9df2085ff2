import { type PageView, page, push } from '@/ui_kit/navigation';
import { DialogActions } from '@/ui_kit/overlays/dialog_button';
import { DialogFrame } from '@/ui_kit/overlays/dialog_frame';

const lines = [
  'VIP 为自动续费订阅服务。',
  '实际订阅周期及价格以当前页面展示的商品信息为准。',
  '付款将在确认购买时从 Apple ID 账户扣除。',
  '订阅将在当前周期结束前 24 小时内自动续费并扣款。',
  '如需取消，请至少在当前周期结束前 24 小时关闭自动续费。',
  '可在 Apple ID 设置中管理或取消订阅。',
];

const SubscriptionNoteDialog: PageView = ({ close }) => (
  <div data-theme="dark" className="contents text-white [--color-surface:#16161e]">
    <DialogFrame title="订阅说明">
      <div className="mb-18 text-12 leading-[1.7] font-medium text-white/68">
        {lines.map((line) => (
          <p key={line}>• {line}</p>
        ))}
      </div>
      <DialogActions confirmLabel="我知道了" onConfirm={() => close()} />
    </DialogFrame>
  </div>
);

const subscriptionNoteDialog = page(() => SubscriptionNoteDialog, 'dialog');

export const openSubscriptionNote = () => void push(subscriptionNoteDialog);
