import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { accountCopy } from '@/core/storage/device_copy';
import { AppError } from '@/core/values/errors';
import { exactTextOf, objectOf } from '@/core/values/readers';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import { characterCount } from '@/ui_kit/inputs/text_entry';
import { push } from '@/ui_kit/navigation';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ReportContext, ReportReason, ReportTarget } from './report_form_records';
import { fetchReportReasons, lookupReportTarget, postReport } from './reports_api';

const MOST_IMAGES = 9;

/** What was written about somebody stays until it is sent, also when the phone ends the app meanwhile. */
const writtenCopy = accountCopy('report_unsent_v1', (stored) => {
  const { account, content } = objectOf(stored);
  return { account: exactTextOf(account), content: exactTextOf(content) };
});

export class ReportFormScreen {
  account: string;
  content = '';
  readonly pictures: FormPictures;
  reasons: readonly ReportReason[] = [];
  reason: ReportReason | undefined;
  target: ReportTarget | undefined;
  isSubmitted = false;

  constructor(
    readonly scope: ScreenScope,
    readonly context: ReportContext,
  ) {
    const written = writtenCopy.read();
    this.account = context.account ?? written?.account ?? '';
    if (written?.account === this.account) this.content = written.content;
    this.pictures = new FormPictures(scope, {
      label: '举报截图',
      maxCount: () => this.reason?.evidenceMaxCount ?? MOST_IMAGES,
      uploading: '截图上传中，请稍候',
      failed: '有截图上传失败，请点击重试或删除后再提交',
    });
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    scope.listen(() => ({ account: this.account, content: this.content }), writtenCopy.keep);
  }

  /** The reasons and the person are independent: one that fails does not cost the user the other. */
  async load() {
    await Promise.all([this.loadReasons(), this.account.trim() && this.findTarget()]);
  }

  get isLoading() {
    return !this.reasons.length && this.scope.isBusy('reasons');
  }

  get isLookingUp() {
    return this.scope.isBusy('target');
  }

  get isSubmitting() {
    return this.scope.isBusy('submit');
  }

  /** Someone the page was opened for cannot be exchanged, only asked for again when he was not found. */
  get typesAccount() {
    return !this.context.account?.trim() || (!this.target && !this.isLookingUp);
  }

  setAccount(account: string) {
    this.account = account;
  }

  setContent(content: string) {
    this.content = content;
  }

  async confirmTarget() {
    if (!this.account.trim()) return showWarningToast('请输入对方账号或用户 ID');
    if (!this.isLookingUp) await this.findTarget();
  }

  openTarget() {
    const { target } = this;
    if (!target) return;
    if (target.isProvider) void push(pages.providerPage, { publicUserId: target.publicUserId });
    else void push(pages.userCard, { userId: target.userId });
  }

  async pickReason() {
    if (!this.reasons.length) await this.scope.act('reload', this.loadReasons);
    if (!this.reasons.length) return;
    const code = await showOptionSheet({
      title: '选择举报类型',
      options: this.reasons.map(({ reasonCode, reasonName, description }) => ({
        value: reasonCode,
        title: reasonName,
        subtitle: description,
      })),
      selected: this.reason?.reasonCode,
    });
    if (code) this.reason = this.reasons.find(({ reasonCode }) => reasonCode === code);
  }

  async submit() {
    if (await this.scope.act('submit', this.send)) this.endForm();
  }

  private async send(): Promise<boolean> {
    const { target, reason, context } = this;
    const content = this.content.trim();
    if (!target) throw new AppError('请先确认被举报用户');
    if (!reason) throw new AppError('请选择举报类型');
    const evidenceOssIds = await this.pictures.requireIds();
    if (!evidenceOssIds) return false;
    if (!evidenceOssIds.length) throw new AppError('请按要求上传举报截图');
    if (reason.contentRequired && !content) throw new AppError('请填写举报描述');
    const { contentMaxLength } = reason;
    if (characterCount(content) > contentMaxLength) throw new AppError(`举报描述最多 ${contentMaxLength} 字`);
    await postReport({ context, target, reason, content, evidenceOssIds });
    return true;
  }

  private endForm() {
    this.isSubmitted = true;
    this.account = this.content = '';
  }

  private async loadReasons() {
    const load = () => fetchReportReasons(this.context.scene);
    await this.scope.latest('reasons', load, (reasons) => {
      this.reasons = reasons;
    });
    this.scope.tellFailure('reasons');
  }

  private async findTarget() {
    this.target = undefined;
    const find = () => lookupReportTarget(this.account.trim());
    await this.scope.latest('target', find, (target) => {
      this.target = target;
    });
    this.scope.tellFailure('target');
  }
}
