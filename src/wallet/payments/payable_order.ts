import { exactTextOf, type JsonObject, objectOrUndefined, textOf, valueIn } from '@/core/values/readers';

/** An order of the backend, with the parameters for the payment app. */
export interface PayableOrder {
  orderNo: string;
  payChannel: string;
  /** "pending", "paid", or another status if the order can no longer be paid. */
  payStatus: string;
  /** Only for WeChat. */
  payParams: JsonObject | undefined;
  alipayOrderString: string;
}

export const readPayableOrder = (json: JsonObject): PayableOrder => ({
  orderNo: textOf(valueIn(json, 'orderNo')),
  payChannel: textOf(valueIn(json, 'payChannel')),
  payStatus: textOf(valueIn(json, 'payStatus')),
  payParams: objectOrUndefined(valueIn(json, 'payParams')),
  alipayOrderString: exactTextOf(valueIn(json, 'alipayOrderString')),
});

export const isPaid = ({ payStatus }: { payStatus: string }) => payStatus.toLowerCase() === 'paid';
export const isPending = ({ payStatus }: { payStatus: string }) => payStatus.toLowerCase() === 'pending';
