import { makeAutoObservable } from 'mobx';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { BankCardInput } from '../income_api';
import type { PayoutAccount } from './payout_account';

const OTHER = '__other__';

/** The form for the bank card that receives withdrawals. There is only one, so a new card replaces it. */
export class BankCardForm {
  /** A bank from the list, `OTHER` for one typed by the user, or "" if none is selected. */
  private bank = '';
  typed = { bankName: '', accountNo: '', bankBranch: '' };

  constructor(
    readonly holder: string,
    readonly banks: readonly string[],
    present: PayoutAccount | undefined,
    /** The input of an attempt that failed. */
    typed: BankCardInput | undefined,
    private readonly close: (card: BankCardInput) => void,
  ) {
    const { bankName = '', bankBranch = '' } = typed ?? present ?? {};
    if (banks.includes(bankName)) this.bank = bankName;
    else if (bankName || !banks.length) {
      this.bank = OTHER;
      this.typed.bankName = bankName;
    }
    this.typed.bankBranch = bankBranch;
    this.typed.accountNo = typed?.accountNo ?? '';
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isOtherBank() {
    return this.bank === OTHER;
  }

  /** The label of the selected bank; "" if none is selected. */
  get bankLabel() {
    return this.isOtherBank ? '其他银行' : this.bank;
  }

  type(typed: Partial<typeof this.typed>) {
    this.typed = { ...this.typed, ...typed };
  }

  async pickBank() {
    const bank = await showOptionSheet({
      title: '开户银行',
      options: [
        ...this.banks.map((name) => ({ value: name, title: name })),
        { value: OTHER, title: '其他银行', subtitle: '列表中没有时手动填写' },
      ],
      selected: this.bank,
    });
    if (bank) this.bank = bank;
  }

  submit() {
    const bankName = this.isOtherBank ? this.typed.bankName.trim() : this.bank;
    const accountNo = this.typed.accountNo.trim();
    if (!this.holder) return showWarningToast('请先完成实名认证');
    if (!bankName) return showWarningToast(this.isOtherBank ? '请输入开户银行名称' : '请选择开户银行');
    if (!/^\d{15,19}$/.test(accountNo)) return showWarningToast('请输入正确的银行卡号');
    this.close({ accountNo, accountName: this.holder, bankName, bankBranch: this.typed.bankBranch.trim() });
  }
}
