import type { Account } from '../../accounts';
import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';

export type PayChannel = 'wechat' | 'alipay';

interface NewPayment {
  account: Account;
  cents: number;
  channel: string;
  /** The title shown in the payment app, such as "金豆充值". */
  subject: string;
  /** Delivers what was paid for. Called once, even if the payment app reports several times. */
  onPaid: () => void;
}

/** An order paid with real money. */
export interface PayOrder extends NewPayment {
  readonly orderNo: string;
  readonly channel: PayChannel;
  readonly createdAt: number;
  payStatus: 'pending' | 'paid' | 'closed';
  /** When the money arrives; infinite for an unpaid order. */
  paysAt: number;
}

export const payChannels: { code: PayChannel; name: string }[] = [
  { code: 'wechat', name: '微信支付' },
  { code: 'alipay', name: '支付宝' },
];

/** Orders paid with real money in WeChat or Alipay, which notify the backend. */
class Payments {
  private readonly orders = new Map<string, PayOrder>();

  constructor(private readonly world: World) {}

  open({ channel, ...payment }: NewPayment): PayOrder {
    const known = payChannels.find(({ code }) => code === channel) ?? refuse('不支持的支付通道');
    const order: PayOrder = {
      ...payment,
      channel: known.code,
      orderNo: `ZF${this.world.newId()}`,
      createdAt: this.world.now(),
      payStatus: 'pending',
      paysAt: Number.POSITIVE_INFINITY,
    };
    this.orders.set(order.orderNo, order);
    return order;
  }

  find(orderNo: string): PayOrder {
    this.takeDue();
    return this.orders.get(orderNo) ?? refuse('支付订单不存在');
  }

  /** Only the payer can access it. */
  findOwn(account: Account, orderNo: string): PayOrder {
    const order = this.find(orderNo);
    return order.account === account ? order : refuse('支付订单不存在');
  }

  madeBy(account: Account): PayOrder[] {
    return [...this.orders.values()].filter((order) => order.account === account);
  }

  /** Pays an order. The money arrives after a delay. */
  pay(order: PayOrder, afterMs = 0) {
    order.paysAt = Math.min(order.paysAt, this.world.now() + afterMs);
    this.takeDue();
  }

  /** Closes an unpaid order. If money still arrives, `onPaid` refunds what is no longer needed. */
  close(order: PayOrder) {
    if (order.payStatus === 'pending') order.payStatus = 'closed';
  }

  /** Processes the payments that have arrived by now. */
  takeDue() {
    for (const order of this.orders.values()) {
      if (order.payStatus === 'paid' || order.paysAt > this.world.now()) continue;
      order.payStatus = 'paid';
      order.onPaid();
    }
  }
}

export const paymentsIn = worldPart((world) => new Payments(world));

/** The order as the app needs it to open the payment app. */
export const payRecord = ({ orderNo, cents, channel, payStatus, createdAt }: PayOrder) => ({
  orderNo,
  amountCents: cents,
  payChannel: channel,
  payStatus,
  payParams:
    channel === 'wechat'
      ? {
          appId: 'wx-sandbox',
          universalLink: 'https://app.tavrel.test/',
          partnerId: '1900000109',
          prepayId: orderNo,
          package: 'Sign=WXPay',
          nonceStr: orderNo.slice(-8),
          timeStamp: String(Math.floor(createdAt / 1000)),
          sign: `signed-${orderNo}`,
        }
      : null,
  alipayOrderString: channel === 'alipay' ? `app_id=sandbox&out_trade_no=${orderNo}&sign=signed` : '',
});
