import { type Money, readWholeCents } from '@/core/money';
import { exactTextOf, type JsonObject, knownObject, textOf, valueIn } from '@/core/values/readers';
import type { PayableOrder } from '../payments/pay_gateway';

/** Beans that are bought in WeChat or Alipay. */
export interface RechargeOrder extends PayableOrder {
  orderNo: string;
  /** "pending", "paid" or a word for an order that nobody can pay any more. */
  payStatus: string;
}

export function readRechargeOrder(json: JsonObject): RechargeOrder {
  const textIn = (key: string) => exactTextOf(valueIn(json, key));
  const payParams = valueIn(json, 'payParams');
  // An order about an amount that is none is not to be trusted.
  readWholeCents(valueIn(json, 'amountCents') ?? 0);
  return {
    orderNo: textIn('orderNo'),
    payChannel: textIn('payChannel'),
    payStatus: textIn('payStatus'),
    payParams: knownObject(payParams),
    alipayOrderString: textIn('alipayOrderString'),
  };
}

/** An amount of beans that the App Store sells. */
export interface GoldBeanTier {
  productId: string;
  coinCents: Money;
}

export const readGoldBeanTier = (json: JsonObject): GoldBeanTier => ({
  productId: textOf(json.appleProductId),
  coinCents: readWholeCents(json.coinCents, '金豆'),
});

/** Beans that are bought in the App Store. */
export interface IapRechargeOrder {
  orderNo: string;
  coinCents: Money;
  /** The part that pays for an earlier purchase which Apple refunded after its beans were spent. */
  debtOffsetCents: Money;
}

export const readIapRechargeOrder = (json: JsonObject): IapRechargeOrder => ({
  orderNo: exactTextOf(json.orderNo),
  coinCents: readWholeCents(json.coinCents ?? 0, '金豆'),
  debtOffsetCents: readWholeCents(json.debtOffsetCents ?? 0),
});
