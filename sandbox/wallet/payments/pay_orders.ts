import type { Account } from '../../accounts';
import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';

export type PayChannel = 'wechat' | 'alipay';

interface NewPayment {
  account: Account;
  cents: number;
  channel: string;
  /** What the payment app shows, such as "金豆充值". */
  subject: string;
  /** Gives the payer what he paid for. Runs once, however often the payment app reports. */
  onPaid: () => void;
}

/** Something that somebody buys with real money. */
export interface PayOrder extends NewPayment {
  readonly orderNo: string;
  readonly channel: PayChannel;
  readonly createdAt: number;
  payStatus: 'pending' | 'paid' | 'closed';
  /** When the money arrives; never for a payment that was not made. */
  paysAt: number;
}

export const payChannels: { code: PayChannel; name: string }[] = [
  { code: 'wechat', name: '微信支付' },
  { code: 'alipay', name: '支付宝' },
];

/** Orders for what costs real money. They are paid in WeChat or Alipay, which tell the backend. */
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

  /** Only the payer may ask. */
  findOwn(account: Account, orderNo: string): PayOrder {
    const order = this.find(orderNo);
    return order.account === account ? order : refuse('支付订单不存在');
  }

  madeBy(account: Account): PayOrder[] {
    return [...this.orders.values()].filter((order) => order.account === account);
  }

  /** The money is on its way and arrives after some time. */
  pay(order: PayOrder, afterMs = 0) {
    order.paysAt = Math.min(order.paysAt, this.world.now() + afterMs);
    this.takeDue();
  }

  /** Too late for it. Money that comes all the same is taken: `onPaid` gives back what is no longer needed. */
  close(order: PayOrder) {
    if (order.payStatus === 'pending') order.payStatus = 'closed';
  }

  /** Takes the payments that have arrived since somebody last asked. */
  takeDue() {
    for (const order of this.orders.values()) {
      if (order.payStatus === 'paid' || order.paysAt > this.world.now()) continue;
      order.payStatus = 'paid';
      order.onPaid();
    }
  }
}

export const paymentsIn = worldPart((world) => new Payments(world));

/** What the app needs to open the payment app. */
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
