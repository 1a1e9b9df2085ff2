import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { formatBeans, type Money } from '@/core/money';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PaymentMethodOption } from '@/ui_kit/chips/payment_method';
import { GoldBeanAmount } from '@/ui_kit/money';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { WalletAmountField } from '../components/wallet_amount_field';
import type { PayChannel } from '../payments/pay_channel';
import type { WalletRules } from '../wallet_rules';
import { type RechargeChoice, RechargeForm } from './recharge_form';
import type { GoldBeanTier } from './recharge_order';
import { rechargeLimitsText } from './recharge_texts';

const TITLE = '金豆充值';
const QUICK_AMOUNTS = [50, 100, 200, 500];

export const askForAmount = (channels: readonly PayChannel[], rules: WalletRules) =>
  showContentSheet<RechargeChoice>({
    title: TITLE,
    body: (close) => <RechargeAmountForm channels={channels} rules={rules} close={close} />,
  });

export const askForTier = (tiers: readonly GoldBeanTier[], prices: ReadonlyMap<string, string>) =>
  showContentSheet<GoldBeanTier>({
    title: TITLE,
    body: (close) => <AppleTierPicker tiers={tiers} prices={prices} close={close} />,
  });

interface AmountFormProps {
  channels: readonly PayChannel[];
  rules: WalletRules;
  close: (choice: RechargeChoice) => void;
}

const RechargeAmountForm = observer(({ channels, rules, close }: AmountFormProps) => {
  const [form] = useState(() => new RechargeForm(channels, rules, close));
  return (
    <>
      <p className="mb-10 text-12 text-secondary">{rechargeLimitsText(rules)}</p>
      <WalletAmountField hint="充值金额（金豆，1 金豆 = 1 元）" value={form.text} onChange={form.type} />
      <div className="mt-12 mb-16 grid grid-cols-4 gap-8">
        {QUICK_AMOUNTS.map((beans) => (
          <QuickAmount
            key={beans}
            amount={beans * 100}
            chosen={form.amount === beans * 100}
            onTap={() => form.type(String(beans))}
          />
        ))}
      </div>
      {form.channels.map(({ code, name }) => (
        <PaymentMethodOption
          key={code}
          code={code}
          name={name}
          chosen={code === form.channel}
          onTap={() => form.choose(code)}
        />
      ))}
      <div className="pt-6">
        <GradientPrimaryButton label="确认充值" flat onPressed={form.submit} />
      </div>
    </>
  );
});

const QuickAmount = ({ amount, chosen, onTap }: { amount: Money; chosen: boolean; onTap: () => void }) => (
  <Tappable
    aria-pressed={chosen}
    onTap={onTap}
    press="shrink"
    className={`flex min-h-44 min-w-0 items-center justify-center rounded-12 border px-2 transition ${
      chosen ? 'border-accent bg-accent-tint text-accent' : 'bg-page-background'
    }`}
  >
    <GoldBeanAmount amount={amount} className="text-[min(0.8125rem,3.3vw)] font-bold" />
  </Tappable>
);

interface TierPickerProps {
  tiers: readonly GoldBeanTier[];
  prices: ReadonlyMap<string, string>;
  close: (tier: GoldBeanTier) => void;
}

const AppleTierPicker = ({ tiers, prices, close }: TierPickerProps) => (
  <>
    <p className="mb-12 text-12 text-secondary">
      1 金豆 = 1 元，通过 Apple 内购支付，到账后可用于下单、打赏和送礼。
    </p>
    <div className="flex flex-col gap-8">
      {tiers.map((tier) => (
        <Tappable
          key={tier.productId}
          label={`${formatBeans(tier.coinCents)}，${prices.get(tier.productId)}`}
          onTap={() => close(tier)}
          press="shrink"
          className="flex items-center justify-between gap-8 rounded-14 border bg-page-background px-14 py-13"
        >
          <GoldBeanAmount amount={tier.coinCents} iconSize={22} showUnit className="text-16 font-extrabold" />
          <span className="shrink-0 text-14 font-extrabold text-accent">{prices.get(tier.productId)}</span>
        </Tappable>
      ))}
    </div>
  </>
);
