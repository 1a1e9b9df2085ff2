import { type Money, readWholeCents } from '@/core/money';
import { exactTextOf, type JsonObject, textOf, valueIn } from '@/core/values/readers';
import { type PayableOrder, readPayableOrder } from '../payments/payable_order';

/** Beans that are bought in WeChat or Alipay. An order about an amount that is none is not to be trusted. */
export function readRechargeOrder(json: JsonObject): PayableOrder {
  readWholeCents(valueIn(json, 'amountCents') ?? 0);
  return readPayableOrder(json);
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
