import { observer } from 'mobx-react-lite';
import type { SigningContract } from '@/provider/contracts/contract_records';
import { attachmentAt } from '@/provider/contracts/copies/attachment';
import { AttachmentGrid } from '@/provider/contracts/copies/attachment_grid';
import { MAX_COPIES } from '@/provider/contracts/copies/contract_copies';
import { CopiesEditor } from '@/provider/contracts/copies/copies_editor';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import ContractIcon from '~icons/ic/outline-description';
import { section } from './cards';
import type { OnboardingScreen } from './onboarding_screen';

const tags: Record<string, string> = {
  PENDING_REVIEW: '合同核验中',
  DEPOSIT_PENDING: '合同已通过',
  APPROVED: '合同已生效',
  ACTIVE: '合同已生效',
  REJECTED: '核验未通过',
  TERMINATED: '合同已终止',
  EXPIRED: '合同已到期',
};

const hints: Record<string, string> = {
  PENDING_REVIEW: '双方合同副本已提交，正在等待后台核验。',
  DEPOSIT_PENDING: '合同已核验通过，下一步请按提示缴纳保证金。',
  APPROVED: '合同已完成审核并生效。',
  ACTIVE: '合同已完成审核并生效。',
  REJECTED: '合同核验未通过，请根据核验说明修改后重新提交。',
};

/** Before the review, the text depends on who has uploaded copies. */
function copiesText({ applicantCopies, staffCopyUrls }: SigningContract): [tag: string, hint: string] {
  if (applicantCopies.length && staffCopyUrls.length) return ['双方已上传', '双方合同副本均已上传。'];
  if (applicantCopies.length) return ['等待人事上传', '你的合同副本已上传，正在等待人事上传。'];
  if (staffCopyUrls.length) return ['等待你上传', '人事合同副本已上传，请上传你的合同副本。'];
  return ['等待双方上传', '请等待人事准备合同，双方随后分别上传合同副本。'];
}

function contractTexts(contract: SigningContract): { tag: string; hint: string } {
  const [tag, hint] = copiesText(contract);
  return { tag: tags[contract.status] ?? tag, hint: hints[contract.status] ?? hint };
}

/** The paper contract, of which both sides upload signed copies. */
export const OfflineContractCard = observer(({ screen }: { screen: OnboardingScreen }) => {
  const { contract, missing, load } = screen;
  const isRejected = contract?.status === 'REJECTED';
  if (!contract && missing.includes('合同信息')) {
    return (
      <section aria-label="线下合同" className={section}>
        <RetryPill message="合同信息加载失败" onRetry={load} />
      </section>
    );
  }
  const { tag, hint } = contract ? contractTexts(contract) : { tag: '等待人事发起', hint: undefined };
  return (
    <section aria-label="线下合同" className={section}>
      <div className="flex items-center gap-8">
        <ContractIcon className="size-21 text-accent" />
        <h2 className="grow text-15 font-black">线下合同</h2>
        <span className={`text-12 font-extrabold ${isRejected ? 'text-danger' : 'text-accent'}`}>{tag}</span>
      </div>
      <p className="mt-10 text-12 text-secondary wrap-anywhere">
        {contract
          ? `合同号 ${contract.contractNo}`
          : '人事确定合同信息并发起签署后，你就可以上传申请人副本。'}
      </p>
      {hint && <p className="mt-4 text-12 text-secondary">{hint}</p>}
      {isRejected && (
        <div className="mt-10 rounded-12 bg-danger/8 p-11 text-12 text-danger">
          <p className="font-extrabold">审核不通过</p>
          <p className="mt-4 wrap-anywhere">核验说明：{contract.rejectReason || '请修改后重新提交'}</p>
        </div>
      )}
      {contract && contract.staffCopyUrls.length > 0 && (
        <>
          <h3 className={copiesTitle}>人事合同副本</h3>
          <AttachmentGrid attachments={contract.staffCopyUrls.map(attachmentAt)} />
        </>
      )}
      <OwnCopies screen={screen} />
    </section>
  );
});

const copiesTitle = 'mt-16 mb-8 text-13 font-extrabold';

const OwnCopies = observer(({ screen }: { screen: OnboardingScreen }) => {
  const { contract, copies } = screen;
  if (!copies.isOpen && !copies.items.length) return null;
  return (
    <>
      <h3 className={copiesTitle}>
        申请人合同副本
        <span className="ms-8 text-12 font-semibold text-secondary tabular-nums">
          {copies.items.length}/{MAX_COPIES}
        </span>
      </h3>
      <CopiesEditor copies={copies} />
      {copies.isOpen && (
        <div className="mt-14">
          <GradientPrimaryButton
            flat
            label={contract?.status === 'REJECTED' ? '重新提交合同副本' : '确认提交合同副本'}
            busy={copies.isSubmitting}
            onPressed={screen.submitCopies}
          />
        </div>
      )}
    </>
  );
});
