import { exactTextOf, type JsonObject, readFlag, valueIn } from '@/core/values/readers';

/** A bank account that receives withdrawals. */
export interface PayoutAccount {
  id: string;
  channel: string;
  accountNo: string;
  accountName: string;
  bankName: string;
  bankBranch: string;
  isDefault: boolean;
}

export function readPayoutAccount(json: JsonObject): PayoutAccount {
  const textIn = (key: string) => exactTextOf(valueIn(json, key));
  return {
    id: textIn('id'),
    channel: textIn('channel'),
    accountNo: textIn('accountNo'),
    accountName: textIn('accountName'),
    bankName: textIn('bankName'),
    bankBranch: textIn('bankBranch'),
    isDefault: readFlag(valueIn(json, 'isDefault')),
  };
}

export const isBankCard = ({ channel }: PayoutAccount) => channel.toLowerCase() === 'bank';

/** "招商银行 尾号5678" */
export const payoutAccountLabel = ({ bankName, accountNo }: Pick<PayoutAccount, 'bankName' | 'accountNo'>) =>
  `${bankName || '银行卡'} 尾号${accountNo.slice(-4)}`;
