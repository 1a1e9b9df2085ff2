import type {
  ContractSummary,
  ProviderAcceptStatus,
  ProviderOperationsProfile,
} from '@/provider/centre/provider_record';
import {
  centreAccess,
  homeCompleteness,
  nextSetupTask,
  type SetupTask,
} from '@/provider/centre/provider_rules';

/** What "我的" shows of a provider's business. */
export interface ProviderFacts {
  publicUserId: string;
  /** He may work, and has not only been let in. */
  isActive: boolean;
  isOperational: boolean;
  acceptStatus: ProviderAcceptStatus;
  orderFull: boolean;
  /** What keeps him from working, or will soon. */
  notice?: string;
  nextTask?: SetupTask;
  /** Of his home page, in percent. */
  completeness: number;
}

/** None for somebody whose provider has no profile yet. */
export function providerFactsOf(data: ProviderOperationsProfile): ProviderFacts | undefined {
  const { profile, contract } = data;
  if (!profile) return undefined;
  const { editable } = centreAccess(data);
  return {
    publicUserId: profile.publicUserId,
    isActive: profile.status.toUpperCase() === 'ACTIVE',
    isOperational: editable,
    acceptStatus: profile.acceptStatus,
    orderFull: profile.orderFull,
    notice: editable ? contractNews(contract) : obstacleOf(data),
    nextTask: nextSetupTask(data),
    completeness: homeCompleteness(data),
  };
}

function obstacleOf(data: ProviderOperationsProfile): string {
  if (centreAccess(data).disabled) return '大神档案已被运营停用';
  if (!data.contract) return '暂无有效合同，经营功能暂停';
  return contractNews(data.contract) ?? '合同到期，经营功能暂停';
}

/** None while a contract simply runs. */
export function contractNews(contract: ContractSummary | undefined, today = new Date()): string | undefined {
  if (!contract) return undefined;
  const { renewalPending, expired, expiring, effective, endTime } = contract;
  if (renewalPending) return '合同续约处理中';
  if (expired || (expiring && !effective)) return '合同已到期，经营功能暂停';
  if (!expiring) return undefined;
  return endTime ? `合同临期，剩余 ${daysBetween(today, endTime)} 天` : '合同即将到期';
}

/** By the calendar: not every day has 24 hours. */
const daysBetween = (from: Date, to: Date) => Math.round((midnightOf(to) - midnightOf(from)) / 86_400_000);

const midnightOf = (time: Date) => Date.UTC(time.getFullYear(), time.getMonth(), time.getDate());
