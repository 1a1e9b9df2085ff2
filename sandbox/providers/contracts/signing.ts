/*
 * Takes a contract from its creation to its start. Both sides save copies in any order, and the
 * save that completes them starts the review. An approved contract begins at once if its deposit
 * is covered; otherwise it waits in DEPOSIT_PENDING until receiveDeposit finds the gap closed.
 * Changes of status go through takeContractStep, which raises the version, so a client has to send
 * the current one with its next save.
 */
import type { Account } from '../../accounts';
import { resourceUrl } from '../../resources';
import { refuse } from '../../routes';
import { earningsOf } from '../../wallet/income/earnings';
import { ledgerIn } from '../../wallet/ledger';
import { dayText, timeText, type World } from '../../world';
import { careersIn, contractsOf, type DepositPayment, keepContract } from '../career/records';
import { type Application, type Direction, isSameDirection } from '../onboarding/application';
import { checkAdviser, rejectApplication } from '../onboarding/applying';
import { checkVersion } from '../onboarding/steps';
import { openDirections } from '../rights/authorization';
import { type Contract, day, takesCopies } from './contract';
import { contractGap, requiredCents, spreadPayment } from './deposits';
import { adviserOf, takeContractStep } from './steps';

/** The terms that HR sets: the period of the contract, and HR's copies. */
export interface Terms {
  /**
   * Times are in milliseconds, and 0 counts as missing.
   */
  startTime: number;
  endTime: number;
  /**
   * May be empty, which stores the period but keeps the contract out of review.
   */
  ossIds: readonly string[];
}

/**
 * Applies to the copies of each side separately.
 */
const maxCopies = 9;
/** The time limits for the deposit. Providers have more time to make up for a penalty. */
const daysToPay = { INITIAL: 3, RENEWAL: 30 };

/**
 * Builds a contract without storing it. The number comes from the count of stored contracts: the
 * first is HT20260001, and with 12 stored the next is HT20260013. Each contract must therefore be
 * kept before the next is built, or both get the same number. The known values are spread last and
 * so replace the defaults.
 */
export const newContract = (
  world: World,
  known: Pick<Contract, 'kind' | 'account' | 'application' | 'directions' | 'status'> & Partial<Contract>,
): Contract => ({
  id: world.newId(),
  contractNo: `HT${20_260_001 + careersIn(world).contracts.length}`,
  createdAt: world.now(),
  version: 1,
  staffCopies: [],
  applicantCopies: [],
  rejectReason: '',
  terminateReason: '',
  ...known,
});

/** Creates the contract of an application. */
export function createContract(
  world: World,
  hr: Account,
  application: Application,
  version: number,
  terms: Terms,
): Contract {
  checkAdviser(application, hr);
  checkVersion(application, version);
  if (application.status !== 'COMMUNICATING') refuse('当前阶段不能新建合同');
  checkTerms(world, terms, 'INITIAL');
  // Copies just the fields that describe a direction, so the review result of an intent stays with
  // the application.
  const directions = application.intents.map(({ gameId, serviceType, zoneIds }) => ({
    gameId,
    serviceType,
    zoneIds,
  }));
  const contract = newContract(world, {
    kind: 'INITIAL',
    account: application.applicant,
    application,
    directions,
    status: 'DRAFT',
    startTime: terms.startTime,
    endTime: terms.endTime,
    staffCopies: terms.ossIds,
  });
  keepContract(careersIn(world), contract);
  // The contract stays DRAFT, which moves the application on to CONTRACT_PENDING. A second call
  // then fails the check for COMMUNICATING above.
  takeContractStep(world, contract, {
    action: 'CONTRACT_PENDING',
    title: '合同已创建',
    text: '等待申请人上传合同副本',
    by: hr,
  });
  return contract;
}

function checkTerms(world: World, { startTime, endTime, ossIds }: Terms, kind: Contract['kind']) {
  if (!startTime || !endTime || endTime < startTime) refuse('合同结束日期不能早于开始日期');
  // Compares days, not times, so a start later today is accepted. A renewal may start on a later
  // day.
  if (kind === 'INITIAL' && dayText(startTime) > dayText(world.now())) refuse('合同开始日期不能晚于今天');
  checkCopies(world, ossIds);
}

function checkCopies(world: World, ossIds: readonly string[]) {
  if (ossIds.length > maxCopies) refuse(`合同副本最多 ${maxCopies} 个附件`);
  for (const ossId of ossIds) resourceUrl(world, ossId);
}

export function saveStaffCopies(
  world: World,
  hr: Account,
  contract: Contract,
  version: number,
  terms: Terms,
) {
  // For a finished application this is the provider's own adviser, who need not be the one who
  // created the contract. Without an adviser everyone is refused.
  if (hr !== adviserOf(world, contract)) refuse('这份合同由其他同事负责', 403);
  checkCopiesWanted(contract, version);
  checkTerms(world, terms, contract.kind);
  const { startTime, endTime, ossIds: staffCopies } = terms;
  // Replaces the earlier copies instead of adding to them.
  Object.assign(contract, { startTime, endTime, staffCopies });
  reviewIfComplete(world, contract, hr, '人事已上传合同副本');
}

export function saveApplicantCopies(
  world: World,
  contract: Contract,
  version: number,
  ossIds: readonly string[],
) {
  checkCopiesWanted(contract, version);
  // Unlike HR, the applicant has nothing else to save here, so an empty list is refused.
  if (!ossIds.length) refuse('请先添加合同副本');
  checkCopies(world, ossIds);
  contract.applicantCopies = ossIds;
  reviewIfComplete(world, contract, contract.account, '申请人已上传合同副本');
}

function checkCopiesWanted(contract: Contract, version: number) {
  checkVersion(contract, version);
  if (!takesCopies(contract)) refuse('合同已提交，当前不能修改副本');
}

/** Stores copies. With those of both sides the review begins. */
function reviewIfComplete(world: World, contract: Contract, by: Account, text: string) {
  // The copies must already be stored on the contract. After a rejection both lists are still
  // filled, so a new upload by one side is enough to start another review.
  const isComplete = contract.staffCopies.length > 0 && contract.applicantCopies.length > 0;
  if (!isComplete) {
    takeContractStep(world, contract, { action: 'CONTRACT_PENDING', title: '合同副本已更新', text, by });
    return;
  }
  // Clears the result of an earlier review. With reviewedAt left in place, depositStatusOf would
  // report a deposit status during the new review.
  Object.assign(contract, { submittedAt: world.now(), reviewedAt: undefined, rejectReason: '' });
  takeContractStep(world, contract, {
    action: 'CONTRACT_SUBMIT',
    to: 'PENDING_REVIEW',
    title: '合同核验中',
    text: '双方合同副本已提交，等待后台核验',
    by,
  });
}

const checkInReview = ({ status }: Contract) => {
  if (status !== 'PENDING_REVIEW') refuse('合同不在核验中');
};

export function rejectContract(world: World, contract: Contract, reason: string) {
  checkInReview(contract);
  Object.assign(contract, { rejectReason: reason, reviewedAt: world.now() });
  // No `by` is given, so neither side counts as the author of the step when notices are sent.
  takeContractStep(world, contract, {
    action: 'CONTRACT_REJECTED',
    to: 'REJECTED',
    title: '合同核验未通过',
    text: reason,
  });
}

/** Approves a contract. Refused directions are removed from it. */
export function approveContract(
  world: World,
  contract: Contract,
  refused: (Direction & { reason: string })[] = [],
) {
  checkInReview(contract);
  const refusalOf = (direction: Direction) => refused.find((one) => isSameDirection(one, direction));
  const directions = contract.directions.filter((direction) => !refusalOf(direction));
  // With no direction left the whole application is rejected, using the first reason, and the
  // contract's directions stay as they were. As long as the contract had a direction, a refusal
  // matched it, so refused[0] exists.
  if (!directions.length) return rejectApplication(world, contract.application, refused[0]!.reason);
  // Must come before contractGap below, so that it sees only the directions that remain.
  contract.directions = directions;
  contract.reviewedAt = world.now();
  if (contract.kind === 'INITIAL') {
    // These marks later decide in beginContract whether the application ends as
    // PARTIALLY_APPROVED. A renewal leaves them as the first contract set them.
    for (const intent of contract.application.intents) {
      const refusal = refusalOf(intent);
      intent.reviewStatus = refusal ? 'REJECTED' : 'APPROVED';
      intent.rejectReason = refusal?.reason ?? '';
    }
  }
  if (!contractGap(world, contract)) return beginContract(world, contract);
  const { kind, endTime = Number.POSITIVE_INFINITY } = contract;
  // The deadline never lies after the contract's end: a renewal approved 20 days before its end
  // has 20 days to pay, not 30. Without an end time the limit in days applies alone.
  contract.payDeadline = Math.min(world.now() + daysToPay[kind] * day, endTime);
  takeContractStep(world, contract, {
    action: 'CONTRACT_VERIFIED',
    to: 'DEPOSIT_PENDING',
    title: '合同核验通过',
    text: `保证金须在 ${timeText(contract.payDeadline).slice(0, 16)} 前缴足，每个方向 ${requiredCents / 100} 元`,
  });
}

/** Books a payment for the deposit, and returns the excess to the user. */
export function receiveDeposit(world: World, payment: DepositPayment) {
  const { contract, order } = payment;
  // What is left after the gaps are filled. The gap may have shrunk since the order was opened:
  // 50000 cents paid for a gap that is now 30000 leaves 20000.
  const cents = spreadPayment(world, contract, order.cents);
  // The payment may be for the previous contract, whose renewal shares the deposit.
  for (const one of contractsOf(world, contract.account)) {
    if (one.status === 'DEPOSIT_PENDING' && !contractGap(world, one)) beginContract(world, one);
  }
  // The contract may have ended while the order was open.
  if (contract.status === 'TERMINATED') {
    // Applicants have no income account, so the payment app returns the money.
    payment.refundedCents = cents;
    return;
  }
  const line = { type: 'provider_deposit_refund', bizId: order.orderNo, exemptCents: cents } as const;
  // The whole excess is marked as exempt, so it does not count as taxable income.
  ledgerIn(world).move({ cents, from: 'outside', to: earningsOf(world, contract.account), in: line });
  payment.excessCents = cents;
}

/** Activates a contract, or schedules its start. */
function beginContract(world: World, contract: Contract) {
  const { application, startTime = 0 } = contract;
  const isFirst = contract.kind === 'INITIAL';
  // A missing start time counts as 0, so such a contract becomes ACTIVE at once.
  const isLater = startTime > world.now();
  const isPartial = application.intents.some(({ reviewStatus }) => reviewStatus === 'REJECTED');
  // From here on a renewal counts as agreed, even if it starts later or is terminated afterwards,
  // so renewalOf keeps finding it.
  contract.agreedAt = world.now();
  if (isFirst) openDirections(world, application);
  // takeContractStep ignores applicationTo once the application is finished, so a renewal then
  // leaves its status alone.
  takeContractStep(world, contract, {
    action: 'APPROVE',
    to: isLater ? 'APPROVED' : 'ACTIVE',
    applicationTo: isPartial ? 'PARTIALLY_APPROVED' : 'APPROVED',
    ...(isFirst ? firstNews : isLater ? newsBefore(startTime) : renewalNews),
  });
}

const firstNews = { title: '大神服务已开通', text: '现在可以去大神中心完善主页、上架套餐' };
const renewalNews = { title: '续约合同已生效', text: '服务不会中断' };
const newsBefore = (startTime: number) => ({
  title: '续约审核已通过',
  text: `合同将于 ${dayText(startTime)} 生效`,
});

/** Returns the contract of an application or a renewal. */
export const contractWith = (world: World, account: Account, id: string): Contract =>
  contractsOf(world, account).find((contract) => contract.id === id) ?? refuse('合同不存在');

/**
 * Searches the account's own contracts, so the number of another account's contract is refused
 * just like an unknown one.
 */
export const contractNumbered = (world: World, account: Account, contractNo: string): Contract =>
  contractsOf(world, account).find((contract) => contract.contractNo === contractNo) ?? refuse('合同不存在');
