/*
 * Loads what the page shows in parallel and merges it with what the caller already held. Requests
 * other than the application go through a wrapper that turns a rejection into the held value and
 * notes the part's label. Contract and deposit wait for the application, because its status
 * decides whether they are requested at all.
 */
import { fetchStaffCapabilities, type StaffCapabilities } from '@/core/session/account_roles';
import { fetchProviderEntitlement, type ProviderEntitlement } from '@/member/centre/provider_entitlement';
import type { SigningContract } from '@/provider/contracts/contract_records';
import { fetchContractDeposit, fetchSigningContract } from '@/provider/contracts/contracts_api';
import type { ContractDeposit } from '@/provider/contracts/deposit_records';
import { loadOperationsProfile } from '../../centre/provider_centre_store';
import { liveAuthorizations } from '../../centre/provider_rules';
import {
  type Direction,
  fetchOnboardableGames,
  fetchOnboardingApplication,
  fetchOnboardingProgress,
  isAtContract,
  type OnboardableGame,
  type OnboardingApplication,
  type OnboardingProgressEvent,
} from '../application';

/** The loaded data of the page. */
export interface OnboardingOverview {
  application?: OnboardingApplication;
  capabilities?: StaffCapabilities;
  games: OnboardableGame[];
  progress: OnboardingProgressEvent[];
  entitlement?: ProviderEntitlement;
  /** The user's current directions. */
  opened: readonly Direction[];
  contract?: SigningContract;
  deposit?: ContractDeposit;
}

/**
 * The order here is also the order of `missing`, whatever order the requests fail in.
 */
const parts = ['申请资格', '游戏目录', '处理进度', '权益', '合同信息', '保证金信息'] as const;
export type Part = (typeof parts)[number];

/**
 * Fails only if the application cannot be loaded. Any other failed part keeps its old value and is named in
 * `missing`.
 */
export async function loadOverview(
  held: OnboardingOverview,
  knowsOpened: boolean,
): Promise<{ overview: OnboardingOverview; missing: Part[] }> {
  // A set, because two requests can fail under the label 权益, which should be named once.
  const failed = new Set<Part>();
  const ask = <T>(part: Part, request: Promise<T>, fallback: T): Promise<T> =>
    request.catch(() => {
      failed.add(part);
      return fallback;
    });

  async function loadSigning(application: OnboardingApplication | undefined) {
    // The empty result leaves contract and deposit out of the new overview, so held ones do not
    // outlive the contract stage.
    if (!application || !isAtContract(application)) return {};
    const contract = await ask('合同信息', fetchSigningContract(), held.contract);
    // After a failed contract request this is the held contract, whose number still allows the
    // deposit request.
    if (application.status !== 'DEPOSIT_PENDING' || !contract?.contractNo) return { contract };
    const deposit = await ask('保证金信息', fetchContractDeposit(contract.contractNo), held.deposit);
    return { contract, deposit };
  }

  async function loadRights() {
    const entitlement = await ask('权益', fetchProviderEntitlement(), held.entitlement);
    // Directions are requested for a provider whose directions the caller does not know yet.
    // Otherwise the held ones stay.
    if (knowsOpened || !entitlement?.provider) return { entitlement, opened: held.opened };
    const own = loadOperationsProfile().then(({ authorizations }) => liveAuthorizations(authorizations));
    const opened = await ask('权益', own, held.opened);
    return { entitlement, opened };
  }

  // One promise feeds both the result and loadSigning, so the application is fetched once. Its
  // rejection has no fallback and rejects the whole Promise.all.
  const asked = fetchOnboardingApplication();
  const [application, signing, capabilities, games, progress, rights] = await Promise.all([
    asked,
    asked.then(loadSigning),
    ask('申请资格', fetchStaffCapabilities(), held.capabilities),
    ask('游戏目录', fetchOnboardableGames(), held.games),
    ask('处理进度', fetchOnboardingProgress(), held.progress),
    loadRights(),
  ]);
  return {
    overview: { application, capabilities, games, progress, ...rights, ...signing },
    missing: parts.filter((part) => failed.has(part)),
  };
}
