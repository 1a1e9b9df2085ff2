import { FootBar } from '@/ui_kit/basics/foot_bar';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import FreezeIcon from '~icons/ic/round-ac-unit';
import GroupIcon from '~icons/ic/round-forum';
import UnfreezeIcon from '~icons/ic/round-lock-open';
import WithdrawIcon from '~icons/ic/round-undo';
import type { StaffOrder } from '../staff_order';
import type { StaffOrderAction } from '../staff_order_actions';
import { canBeFrozen, isPublishable } from '../staff_order_texts';
import { hasOpenGroup } from './staff_order_people';

type Choice = StaffOrderAction | 'group';

const choices: Record<Exclude<Choice, 'publish' | 'refund'>, { label: string; icon: Icon }> = {
  group: { label: '订单群', icon: GroupIcon },
  freeze: { label: '冻结', icon: FreezeIcon },
  unfreeze: { label: '解冻', icon: UnfreezeIcon },
  withdraw: { label: '撤销录单', icon: WithdrawIcon },
};

const dueLabels = { refund: '确认已在渠道退款', publish: '发布到接单大厅' };

/** The next step and the other actions. */
export function orderChoices(order: StaffOrder) {
  const others: (keyof typeof choices)[] = [];
  if (hasOpenGroup(order)) others.push('group');
  if (canBeFrozen(order)) others.push(order.frozen ? 'unfreeze' : 'freeze');
  if (order.cancellable) others.push('withdraw');
  const due: keyof typeof dueLabels | undefined = order.externalRefundPending
    ? 'refund'
    : isPublishable(order)
      ? 'publish'
      : undefined;
  return { due, others };
}

interface StaffOrderActionBarProps {
  order: StaffOrder;
  busy: boolean;
  onChosen: (choice: Choice) => void;
}

export function StaffOrderActionBar({ order, busy, onChosen }: StaffOrderActionBarProps) {
  const { due, others } = orderChoices(order);
  if (!due && !others.length) return null;
  return (
    <FootBar className="flex gap-8">
      {others.map((choice) => {
        const { label, icon: Drawing } = choices[choice];
        return (
          <Tappable
            key={choice}
            disabled={busy}
            onTap={() => onChosen(choice)}
            className={`flex items-center justify-center rounded-14 disabled:opacity-50 ${
              choice === 'withdraw' ? 'text-danger' : 'text-secondary'
            } ${due ? 'min-h-46 min-w-58 flex-col gap-2 text-10 font-bold' : 'min-h-44 flex-1 gap-6 border bg-page-background px-8 text-13 font-bold'}`}
          >
            <Drawing className="size-18 shrink-0" />
            {label}
          </Tappable>
        );
      })}
      {due && (
        <Tappable
          disabled={busy}
          onTap={() => onChosen(due)}
          press="shrink"
          className="min-h-46 grow rounded-14 bg-accent px-14 text-15 font-extrabold text-on-accent transition-[opacity,scale] disabled:opacity-55"
        >
          {busy ? '处理中…' : dueLabels[due]}
        </Tappable>
      )}
    </FootBar>
  );
}
