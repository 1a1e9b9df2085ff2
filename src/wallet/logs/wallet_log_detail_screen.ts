import { makeAutoObservable } from 'mobx';
import { formatBeans } from '@/core/money';
import { formatDateTime } from '@/core/values/times';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { categoryLabels, WalletLogCategory, walletLogCategory, walletLogTitle } from './log_vocabulary';
import type { WalletLog, WalletLogDetail, WalletLogField } from './wallet_log';
import { fetchWalletLogDetail } from './wallet_log_api';

const businessIdLabels: Partial<Record<WalletLogCategory, string>> = {
  [WalletLogCategory.serviceOrder]: '订单号',
  [WalletLogCategory.referral]: '关联订单号',
};

/** Shows the known entry at once and loads its details. */
export class WalletLogDetailScreen {
  detail: WalletLogDetail | undefined;

  constructor(
    readonly scope: ScreenScope,
    readonly log: WalletLog,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    const { id } = this.log;
    if (!id) return;
    await this.scope.latest(
      'detail',
      () => fetchWalletLogDetail(id),
      (detail) => {
        this.detail = detail;
      },
    );
  }

  get isLoading() {
    return this.scope.isBusy('detail');
  }

  get hasFailed() {
    return this.scope.failure('detail') !== undefined;
  }

  /** Details of the order, gift or other subject. */
  get businessFields(): readonly WalletLogField[] {
    return this.detail?.fields ?? [];
  }

  get logFields(): WalletLogField[] {
    const { id, before, after, createdAt } = this.log;
    const category = walletLogCategory(this.log);
    const field = (label: string, value: string, copyable = false) => ({ label, value, copyable });
    return [
      field('类型', categoryLabels[category]),
      field('时间', formatDateTime(createdAt)),
      field('变动前余额', formatBeans(before)),
      field('变动后余额', formatBeans(after)),
      ...(this.remark ? [field('说明', this.remark)] : []),
      ...(this.businessId ? [field(businessIdLabels[category] ?? '业务单号', this.businessId, true)] : []),
      ...(id ? [field('流水号', id, true)] : []),
    ];
  }

  /** Empty if it only repeats other fields. */
  private get remark(): string {
    const remark = this.log.remark.trim();
    const isSaid = remark === walletLogTitle(this.log) || this.businessFields.length > 0;
    return isSaid || walletLogCategory(this.log) === WalletLogCategory.referral ? '' : remark;
  }

  private get businessId(): string {
    const id = this.log.bizId.trim();
    return this.businessFields.some(({ value }) => value === id) ? '' : id;
  }
}
