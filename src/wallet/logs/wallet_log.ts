import { type Money, parseAmountCents } from '@/core/money';
import { readObjects } from '@/core/values/list_readers';
import {
  exactTextOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  textOf,
  textOr,
  valueIn,
} from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A change of the user's balance. */
export interface WalletLog {
  id: string;
  /** Negative for expenses. */
  change: Money;
  before: Money;
  after: Money;
  bizType: string;
  /** The number of the order, gift or other subject. */
  bizId: string;
  remark: string;
  title: string;
  createdAt: Date | undefined;
}

export function readWalletLog(json: JsonObject): WalletLog {
  const textIn = (key: string) => exactTextOf(valueIn(json, key));
  const amountIn = (key: string, label: string) => parseAmountCents(valueIn(json, key) ?? 0, label);
  return {
    id: textIn('id'),
    change: amountIn('changeAmount', '变动金额'),
    before: amountIn('beforeBalance', '变动前余额'),
    after: amountIn('afterBalance', '变动后余额'),
    bizType: textIn('bizType'),
    bizId: textIn('bizId'),
    remark: textIn('remark'),
    title: textIn('title'),
    createdAt: readServerTime(valueIn(json, 'createTime')),
  };
}

/** Further details, which are loaded for a single entry. */
export interface WalletLogDetail {
  imageUrl: string | undefined;
  counterpart: WalletLogCounterpart | undefined;
  fields: WalletLogField[];
}

/** The other party. */
export interface WalletLogCounterpart {
  role: string;
  nickname: string;
  avatar: string | undefined;
}

export interface WalletLogField {
  label: string;
  value: string;
  copyable: boolean;
}

export function readWalletLogDetail(json: JsonObject): WalletLogDetail {
  // Rejects details whose amounts are invalid. The page then keeps showing the list's entry.
  readWalletLog(objectOf(json.log));
  return {
    imageUrl: textOr(json.imageUrl, undefined),
    counterpart: isJsonObject(json.counterpart) ? readCounterpart(json.counterpart) : undefined,
    fields: readObjects(json.fields, ({ label, value, copyable }) => ({
      label: textOf(label),
      value: textOf(value),
      copyable: copyable === true,
    })).filter(({ label, value }) => label && value),
  };
}

function readCounterpart({ nickname, role, avatar }: JsonObject): WalletLogCounterpart | undefined {
  if (!textOf(nickname)) return undefined;
  return { nickname: textOf(nickname), role: textOr(role, '对方'), avatar: textOr(avatar, undefined) };
}
