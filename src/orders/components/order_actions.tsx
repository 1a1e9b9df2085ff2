import type { OrderAction, OrderGuidance } from '../rules/order_guidance';
import { ActionBarButton } from './action_buttons';

interface OrderActionsProps {
  guidance: OrderGuidance;
  busy: boolean;
  onAction: (action: OrderAction) => void;
}

/** The actions of an order page, the main one first. */
export const OrderPageActions = ({ guidance, busy, onAction }: OrderActionsProps) => (
  <div className="flex flex-col gap-8">
    {guidance.action && <MainButton guidance={guidance} busy={busy} onTap={onAction} />}
    {guidance.buttons.length > 0 && (
      <div className="flex gap-8">
        <OtherButtons guidance={guidance} busy={busy} onAction={onAction} className="flex-1" />
      </div>
    )}
  </div>
);

/**
 * The actions on an order's card, side by side if they fit. Without an action, the button opens the order.
 */
export const OrderCardActions = ({
  guidance,
  busy,
  onAction,
  onOpen,
}: OrderActionsProps & { onOpen: () => void }) => (
  <div className="flex flex-wrap gap-8">
    <MainButton guidance={guidance} busy={busy} onTap={onAction} onOpen={onOpen} />
    <OtherButtons guidance={guidance} busy={busy} onAction={onAction} className="grow" />
  </div>
);

interface MainButtonProps {
  guidance: OrderGuidance;
  busy: boolean;
  onTap: (action: OrderAction) => void;
  onOpen?: () => void;
}

const MainButton = ({ guidance: { label, action }, busy, onTap, onOpen }: MainButtonProps) => (
  <ActionBarButton
    label={label}
    kind={action ? 'primary' : 'secondary'}
    busy={busy}
    onTap={() => (action ? onTap(action) : onOpen?.())}
    className="grow-999"
  />
);

const OtherButtons = ({ guidance, busy, onAction, className }: OrderActionsProps & { className: string }) =>
  guidance.buttons.map(({ action, label, destructive }) => (
    <ActionBarButton
      key={action}
      label={label}
      kind={destructive ? 'danger' : 'secondary'}
      enabled={!busy}
      onTap={() => onAction(action)}
      className={className}
    />
  ));
