import { observer } from 'mobx-react-lite';
import { formatBeans } from '@/core/money';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { premiumLevelPalette } from '@/ui_kit/chips/premium_levels';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { GoldBeanAmount } from '@/ui_kit/money';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import type { PremiumIdBuyer, PremiumIdOffer } from './premium_id_api';
import type { PremiumIdStoreScreen } from './premium_id_store_screen';
import { premiumEffectName, premiumTierLabel } from './tiers';

interface Purchase {
  shop: PremiumIdStoreScreen;
  offer: PremiumIdOffer;
}

/** The label of the button: the purchase, or the missing step before it. */
function actionOf({ price }: PremiumIdOffer, { canPay, balance }: PremiumIdBuyer): string {
  if (!canPay) return '去开通钱包';
  return balance < price ? '金豆余额不足，去充值' : '确认购买并更换';
}

/** Previews the number with the buyer's name. */
const PurchaseSheet: PageView<Purchase> = observer(({ shop, offer, close }) => {
  const { buyer, isBuying } = shop;
  const { username, premiumLevel, price } = offer;
  const { heroTop, heroBottom } = premiumLevelPalette(premiumLevel);
  return (
    <SheetFrame title="购买靓号">
      <div
        data-theme="dark"
        className="flex flex-col items-center rounded-20 px-16 py-20 text-center text-white"
        style={{ backgroundImage: `linear-gradient(${heroTop}, ${heroBottom})` }}
      >
        <p className="text-11 font-bold tracking-[2px] text-white/60">效果预览</p>
        <div className="my-20 max-w-full">
          <PrettyIdBadge
            prettyId={username}
            isPretty
            level={premiumLevel}
            size="large"
            effect="showcase"
            shine
          />
        </div>
        <p className="max-w-full truncate text-14 font-bold">{buyer.nickname}</p>
        <p className="mt-4 text-12 text-white/60">
          {premiumTierLabel(premiumLevel)} · {premiumEffectName(premiumLevel)}
        </p>
      </div>
      <GoldBeanAmount amount={price} iconSize={24} className="mt-16 text-22 font-black" />
      <p className="mt-6 mb-16 text-12 text-secondary">
        {buyer.canPay
          ? `金豆余额 ${formatBeans(buyer.balance)} · 购买后当前号码将立即回收`
          : '金豆购买需要先开通钱包并设置资金密码'}
      </p>
      <GradientPrimaryButton
        flat
        label={actionOf(offer, buyer)}
        busy={isBuying}
        onPressed={() => void shop.buy(offer, close)}
      />
    </SheetFrame>
  );
});

const purchaseSheet = page(() => PurchaseSheet, 'sheet');

export const openPurchaseSheet = (purchase: Purchase) => void push(purchaseSheet, purchase);
