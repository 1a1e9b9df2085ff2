import { type Money, readWholeCents } from '@/core/money';
import { exactTextOf, type JsonObject, textOf, valueIn } from '@/core/values/readers';
import { type PayableOrder, readPayableOrder } from '../payments/payable_order';

/** Reads an order for beans paid with WeChat or Alipay. Throws if its amount is invalid. */
export function readRechargeOrder(json: JsonObject): PayableOrder {
  readWholeCents(valueIn(json, 'amountCents') ?? 0);
  return readPayableOrder(json);
}

/** An amount of beans sold in the App Store. */
export interface GoldBeanTier {
  productId: string;
  coinCents: Money;
}

export const readGoldBeanTier = (json: JsonObject): GoldBeanTier => ({
  productId: textOf(json.appleProductId),
  coinCents: readWholeCents(json.coinCents, '金豆'),
});

/** An order for beans bought in the App Store. */
export interface IapRechargeOrder {
  orderNo: string;
  coinCents: Money;
  /** Deducted for an earlier purchase that Apple refunded after its beans had been spent. */
  debtOffsetCents: Money;
}

export const readIapRechargeOrder = (json: JsonObject): IapRechargeOrder => ({
  orderNo: exactTextOf(json.orderNo),
  coinCents: readWholeCents(json.coinCents ?? 0, '金豆'),
  debtOffsetCents: readWholeCents(json.debtOffsetCents ?? 0),
});
