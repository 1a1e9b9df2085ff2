import { defineEnum, type EnumMember } from '@/core/values/enums';
import { lookUp } from '@/core/values/readers';
import type { WalletLog } from './wallet_log';

export const WalletLogCategory = defineEnum('WalletLogCategory', [
  'recharge',
  'withdraw',
  'member',
  'premiumId',
  'gift',
  'serviceOrder',
  'referral',
  'deposit',
  'other',
]);
export type WalletLogCategory = EnumMember<typeof WalletLogCategory>;

const { recharge, withdraw, member, premiumId, gift, serviceOrder, referral, deposit, other } =
  WalletLogCategory;

export const categoryLabels: Record<WalletLogCategory, string> = {
  [recharge]: '充值',
  [withdraw]: '提现',
  [member]: '权益',
  [premiumId]: '靓号',
  [gift]: '礼物',
  [serviceOrder]: '服务订单',
  [referral]: '推荐分成',
  [deposit]: '保证金',
  [other]: '其他',
};

interface Meaning {
  category: WalletLogCategory;
  /** If missing, the backend's remark is shown. */
  label?: string;
  explanation?: string;
}

/** The backend's business types in lower case. */
const meanings: Record<string, Meaning> = {
  recharge: { category: recharge, label: '钱包充值' },
  wallet_recharge: { category: recharge, label: '钱包充值' },
  income_transfer_in: {
    category: recharge,
    label: '收益账户转入',
    explanation: '从收益账户一次性转入消费账户，不计个税，转入后只能用于消费，不能再提现。',
  },
  withdraw: { category: withdraw, label: '提现' },
  wallet_withdraw: { category: withdraw, label: '提现' },
  wallet_withdraw_freeze: {
    category: withdraw,
    label: '提现',
    explanation: '提现申请已扣款，提现未成功时会退回。',
  },
  wallet_withdraw_refund: {
    category: withdraw,
    label: '提现退回',
    explanation: '提现未成功，款项已退回消费账户。',
  },
  member_order: { category: member, label: '开通权益' },
  premium_id_purchase: { category: premiumId, label: '购买靓号' },
  gift_send: { category: gift, label: '送出礼物' },
  gift_receive: { category: gift, label: '收到礼物' },
  provider_order_escrow: {
    category: serviceOrder,
    label: '服务订单支付',
    explanation: '支付后由平台托管，订单完成后结算给大神；订单取消或退款时退回消费账户。',
  },
  provider_order_settlement: {
    category: serviceOrder,
    label: '服务订单收入',
    explanation: '服务订单完成后，按大神分成比例结算给你的服务收入。',
  },
  provider_order_service_commission: {
    category: serviceOrder,
    label: '订单客服分成',
    explanation: '你负责调度的服务订单完成后，按订单客服分成比例获得的收入。',
  },
  provider_order_reward: {
    category: referral,
    label: '推荐分成',
    explanation: '你推荐的用户下了服务订单，订单完成结算后，按推荐官分成比例计入你的收益账户。',
  },
  provider_dispute_refund: {
    category: serviceOrder,
    label: '纠纷退款',
    explanation: '订单纠纷处理后判定的退款，已退回消费账户。',
  },
  provider_deposit_pay: {
    category: deposit,
    label: '缴纳保证金',
    explanation: '签约服务方向所需的合同保证金，合同结束后可申请退还。',
  },
  provider_deposit_refund: { category: deposit, label: '保证金退还', explanation: '合同保证金已退还。' },
  iap_refund: {
    category: other,
    label: '苹果退款扣回',
    explanation: '这笔苹果内购充值已被苹果退款，对应金豆已从消费账户扣回。',
  },
  iap_debt_offset: {
    category: other,
    label: '抵扣苹果退款欠款',
    explanation: '之前有苹果退款未能扣回的金豆，本次充值到账后已先行抵扣。',
  },
  iap_refund_reversal: {
    category: other,
    label: '苹果撤销退款退回',
    explanation: '苹果撤销了之前的退款，之前扣回的金豆已退回到消费账户。',
  },
};

const orderRefund: Meaning = {
  category: serviceOrder,
  label: '服务订单退款',
  explanation: '订单未完成，支付金额已退回消费账户。',
};

function meaningOf(log: WalletLog): Meaning {
  const type = log.bizType.toLowerCase();
  const known = lookUp(meanings, type);
  if (known) return known;
  if (type.startsWith('provider_order_')) {
    return isWalletLogRefund(log) ? orderRefund : { category: serviceOrder };
  }
  return { category: type.startsWith('provider_deposit_') ? deposit : other };
}

export const isWalletLogRefund = ({ bizType }: WalletLog) => bizType.toLowerCase().endsWith('_refund');

export const walletLogCategory = (log: WalletLog) => meaningOf(log).category;

export const walletLogExplanation = (log: WalletLog) => meaningOf(log).explanation;

export const walletLogTitle = (log: WalletLog): string =>
  log.title.trim() || meaningOf(log).label || log.remark.trim() || '金豆变动';
