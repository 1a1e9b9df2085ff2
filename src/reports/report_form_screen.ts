import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import type { StoredPicture } from '@/ui_kit/files/upload_entry';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import { characterCount } from '@/ui_kit/inputs/text_entry';
import { push } from '@/ui_kit/navigation';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ReportContext, ReportReason, ReportTarget } from './report_form_records';
import { fetchReportReasons, lookupReportTarget, postReport } from './reports_api';

const MOST_IMAGES = 9;

interface Written {
  /** Typed by the user, if the page was opened without an account. */
  account: string;
  reasonCode: string;
  content: string;
  pictures: readonly StoredPicture[];
}

export class ReportFormScreen {
  readonly draft: FormDraft<Written>;
  readonly pictures: FormPictures;
  reasons: readonly ReportReason[] = [];
  target: ReportTarget | undefined;
  isSubmitted = false;

  constructor(
    readonly scope: ScreenScope,
    readonly context: ReportContext,
  ) {
    const account = context.account ?? '';
    this.draft = openDraft<Written>(`report_${Object.values(context).join('_')}`, {
      account,
      reasonCode: '',
      content: '',
      pictures: [],
    });
    // The user may have typed another account on the last visit, after a failed lookup.
    if (account) this.draft.change({ account });
    this.pictures = new FormPictures(
      scope,
      {
        label: '举报截图',
        maxCount: () => this.reason?.evidenceMaxCount ?? MOST_IMAGES,
        uploading: '截图上传中，请稍候',
        failed: '有截图上传失败，请点击重试或删除后再提交',
      },
      this.draft,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Loads the reasons and the person separately, so that each can fail alone. */
  async load() {
    await Promise.all([this.loadReasons(), this.account.trim() && this.findTarget()]);
  }

  get account() {
    return this.draft.values.account;
  }

  get content() {
    return this.draft.values.content;
  }

  get reason(): ReportReason | undefined {
    return this.reasons.find(({ reasonCode }) => reasonCode === this.draft.values.reasonCode);
  }

  get isLoading() {
    return !this.reasons.length && this.scope.isBusy('reasons');
  }

  get isLookingUp() {
    return this.scope.isBusy('target');
  }

  get isSubmitting() {
    return this.draft.isSending;
  }

  /** Whether the form asks for the account. A given one can be changed only if it was not found. */
  get typesAccount() {
    return !this.context.account?.trim() || (!this.target && !this.isLookingUp);
  }

  setAccount(account: string) {
    if (account.trim() !== this.account.trim()) {
      // The last result belongs to another account.
      this.scope.cancel('target');
      this.target = undefined;
    }
    this.draft.change({ account });
  }

  setContent(content: string) {
    this.draft.change({ content });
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
    if (!this.reasons.length) await this.loadReasons();
    if (!this.reasons.length || !this.scope.isOnTop) return;
    const reasonCode = await showOptionSheet({
      title: '选择举报类型',
      options: this.reasons.map(({ reasonCode, reasonName, description }) => ({
        value: reasonCode,
        title: reasonName,
        subtitle: description,
      })),
      selected: this.reason?.reasonCode,
    });
    if (reasonCode) this.draft.change({ reasonCode });
  }

  async submit() {
    if (!this.target) return showWarningToast('请先确认被举报用户');
    if (!this.reason) return showWarningToast('请选择举报类型');
    const evidenceOssIds = await this.pictures.requireIds();
    const { target, reason, context } = this;
    const content = this.content.trim();
    if (!evidenceOssIds || !target || !reason) return;
    if (!evidenceOssIds.length) return showWarningToast('请按要求上传举报截图');
    if (reason.contentRequired && !content) return showWarningToast('请填写举报描述');
    const { contentMaxLength } = reason;
    if (characterCount(content) > contentMaxLength)
      return showWarningToast(`举报描述最多 ${contentMaxLength} 字`);
    const report = { context, target, reason, content, evidenceOssIds };
    if (await this.draft.send(() => postReport(report))) this.markSubmitted();
  }

  private markSubmitted() {
    this.isSubmitted = true;
    if (!this.scope.isOpen) showSuccessToast('举报已提交');
  }

  private async loadReasons() {
    const load = () => fetchReportReasons(this.context.scene);
    await this.scope.latest('reasons', load, (reasons) => {
      this.reasons = reasons;
    });
    this.scope.toastFailure('reasons');
  }

  private async findTarget() {
    this.target = undefined;
    const find = () => lookupReportTarget(this.account.trim());
    await this.scope.latest('target', find, (target) => {
      this.target = target;
    });
    this.scope.toastFailure('target');
  }
}
