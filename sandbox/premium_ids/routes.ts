import { accountWith } from '../control';
import { pageOf, type Routes, refuse } from '../routes';
import { featureFlagsIn } from '../settings/feature_flags';
import { beansOf, yuanText } from '../wallet/books';
import { checkFundPassword } from '../wallet/fund_password';
import { ledgerIn } from '../wallet/ledger';
import { checkWallet } from '../wallet/wallets';
import { timeText, type World } from '../world';
import { freeNumbers, premiumNumbers, purchasesIn, takeNumber } from './premium_numbers';

export const premiumIdRoutes: Routes = {
  'GET /app/premiumId/config': ({ world }) => ({
    purchaseEnabled: featureFlagsIn(world).premiumIdPurchaseEnabled,
    configVersion: 1,
  }),

  'GET /app/premiumId/store/page': (call) => {
    const [level, part] = [call.text('premiumLevel'), call.text('username')];
    const found = freeNumbers(call.world).filter(
      (number) => (!level || number.level === level) && number.username.includes(part),
    );
    const rows = found.map((number) => ({
      id: number.id,
      username: number.username,
      premiumLevel: number.level,
      premiumPrice: yuanText(number.priceCents),
      digitLen: number.username.length,
    }));
    return pageOf(rows, call);
  },

  'POST /app/premiumId/purchase': (call) => {
    const { world, me, text } = call;
    if (!featureFlagsIn(world).premiumIdPurchaseEnabled) refuse('靓号购买暂未开放');
    const number = premiumNumbers.find(({ id }) => id === text('poolId')) ?? refuse('号码不存在');
    checkWallet(world, me);
    checkFundPassword(call);
    if (!freeNumbers(world).includes(number)) refuse('手慢了，这个号码刚刚被买走');
    ledgerIn(world).move({
      cents: number.priceCents,
      from: beansOf(me),
      to: 'platform',
      out: { type: 'premium_id_purchase', bizId: number.id, title: `靓号 ${number.username}` },
    });
    const { oldUsername } = takeNumber(world, me, number);
    return { username: number.username, oldUsername, premiumLevel: number.level };
  },

  'GET /app/premiumId/my/purchases/page': (call) => {
    const own = purchasesIn(call.world).rows.filter(({ account }) => account === call.me);
    const rows = own.map(({ id, number, oldUsername, at }) => ({
      id,
      username: number.username,
      oldUsername: oldUsername || null,
      premiumLevel: number.level,
      price: yuanText(number.priceCents),
      purchaseTime: timeText(at),
    }));
    return pageOf(rows, call);
  },
};

export const premiumIdControls = {
  /** Gives a user a premium ID without payment, so that others can no longer buy it. */
  takePremiumId(world: World, { phone, username }: { phone: string; username: string }) {
    const number = premiumNumbers.find((one) => one.username === username) ?? refuse('号码不存在');
    takeNumber(world, accountWith(world, phone), number);
  },
};
