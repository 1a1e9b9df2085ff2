import type { Account } from '../../accounts';
import { endTasks, sendNotice } from '../../notices/notices';
import type { World } from '../../world';
import { firstApprovedOf } from '../career/records';
import { type ApplicationStatus, isFinished } from '../onboarding/application';
import { type Step, takeStep, writeLog } from '../onboarding/steps';
import type { Contract, ContractStatus } from './contract';

interface ContractStep extends Omit<Step, 'to'> {
  to?: ContractStatus;
  /** The new status of the application, if it does not follow the contract. */
  applicationTo?: ApplicationStatus;
}

/** The status of the application for each status of its first contract. */
const applicationStatuses: Partial<Record<ContractStatus, ApplicationStatus>> = {
  DRAFT: 'CONTRACT_PENDING',
  REJECTED: 'CONTRACT_PENDING',
  PENDING_REVIEW: 'REVIEW_PENDING',
  DEPOSIT_PENDING: 'DEPOSIT_PENDING',
  TERMINATED: 'CANCELLED',
};

/** Every change of a contract goes through here, which also updates its application. */
export function takeContractStep(
  world: World,
  contract: Contract,
  { applicationTo, to, ...step }: ContractStep,
) {
  const { application } = contract;
  if (to && to !== contract.status) endTasks(world, contract.contractNo);
  contract.status = to ?? contract.status;
  contract.version += 1;
  if (!isFinished(application)) {
    takeStep(world, application, { ...step, to: applicationTo ?? applicationStatuses[contract.status] });
    return;
  }
  writeLog(world, application, step, true);
  tellOfContract(world, contract, step);
}

/** Notifies the provider and the adviser, except the one who made the step. */
export function tellOfContract(
  world: World,
  contract: Contract,
  { title, text, by }: Pick<Step, 'title' | 'text' | 'by'>,
) {
  const { account, status, contractNo } = contract;
  const notice = { domain: 'HR', bizType: status, bizNo: contractNo, title } as const;
  const adviser = adviserOf(world, contract);
  if (by !== account) {
    sendNotice(world, account, {
      ...notice,
      content: text,
      receiverRole: 'PROVIDER',
      targetType: 'CONTRACT_DEPOSIT',
      targetExtra: { contractNo },
      actionRequired: ['REQUESTED', 'DRAFT', 'REJECTED', 'DEPOSIT_PENDING'].includes(status),
    });
  }
  if (adviser && by !== adviser) {
    sendNotice(world, adviser, {
      ...notice,
      content: `${account.nickname}：${text}`,
      targetType: 'HR_RELATION_DETAIL',
      targetId: firstApprovedOf(world, account)?.id ?? '',
      actionRequired: status === 'REQUESTED',
    });
  }
}

/** The adviser of the application until it is approved, then the provider's own. */
export const adviserOf = (world: World, { application, account }: Contract): Account | undefined =>
  isFinished(application) ? firstApprovedOf(world, account)?.adviser : application.adviser;

/** Ends a contract, before or after its start. */
export function endContract(
  world: World,
  contract: Contract,
  reason: string,
  step: Partial<ContractStep> & Pick<ContractStep, 'action'>,
) {
  contract.terminateReason = reason;
  takeContractStep(world, contract, { title: '合同已终止', text: reason, ...step, to: 'TERMINATED' });
}
