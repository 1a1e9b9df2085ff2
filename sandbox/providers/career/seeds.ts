import { type Account, accountsIn } from '../../accounts';
import { gamesIn } from '../../games/games';
import { setVipLevel } from '../../member/memberships';
import { storedPicture } from '../../resources';
import { seedId } from '../../seed_ids';
import { walletsIn } from '../../wallet/wallets';
import type { World } from '../../world';
import { type Contract, day } from '../contracts/contract';
import { depositKey, requiredCents } from '../contracts/deposits';
import { newContract } from '../contracts/signing';
import type { Application, ApplicationAction, ApplicationStatus, LogEntry } from '../onboarding/application';
import type { Wish } from '../onboarding/applying';
import { newProvider, providersIn } from '../providers';
import { newAuthorization } from '../rights/authorization';
import { type Careers, keepContract } from './records';

const hour = 3600_000;

/** The usual steps of an application. */
const road: [ApplicationAction, ApplicationStatus, LogEntry['by'], string][] = [
  ['SUBMIT', 'WAITING_ASSIGNMENT', 'APPLICANT', '提交了入驻申请'],
  ['AUTO_ASSIGN', 'ASSIGNED', 'PLATFORM', '由 慧姐 跟进'],
  ['START_COMMUNICATION', 'COMMUNICATING', 'HR', '慧姐 开始沟通'],
  ['CONTRACT_PENDING', 'CONTRACT_PENDING', 'HR', '等待申请人上传合同副本'],
  ['SUBMIT_REVIEW', 'REVIEW_PENDING', 'APPLICANT', '双方合同副本已提交，等待后台核验'],
  ['CONTRACT_VERIFIED', 'DEPOSIT_PENDING', 'PLATFORM', '等待缴纳保证金'],
  ['APPROVE', 'APPROVED', 'PLATFORM', '大神服务已开通'],
];
const sideRoads: Partial<Record<ApplicationStatus, (typeof road)[number]>> = {
  REJECTED: ['REJECT', 'REJECTED', 'PLATFORM', '近期在线时间太少，稳定后欢迎再来'],
  CANCELLED: ['CANCEL', 'CANCELLED', 'APPLICANT', '用户主动取消入驻申请'],
};

/** The seeded applicants, one in each status. */
const applicants: ApplicationStatus[] = [
  'WAITING_ASSIGNMENT',
  'ASSIGNED',
  'COMMUNICATING',
  'CONTRACT_PENDING',
  'REVIEW_PENDING',
  'DEPOSIT_PENDING',
  'REJECTED',
  'CANCELLED',
];

/** Providers with a contract problem, with consecutive phone numbers. */
const cases = ['over', 'renewalUnpaid', 'renewalRejected', 'penalised'] as const;

export const staffCopiesIn = (world: World): string[] =>
  ['staff-copy.jpg', 'service-contract.pdf'].map((file) => storedPicture(world, `contracts/${file}`));

/** Creates the past applications and contracts of all seeded providers and applicants. */
export function seedCareers(world: World, careers: Careers) {
  const seeds = new Seeds(world, careers);
  const settled = [...providersIn(world)];
  for (const [index, { account, authorizations }] of settled.entries()) {
    if (account === accountsIn(world).named('南枝')) seeds.addLongServing(account, authorizations);
    else seeds.addServing(account, authorizations, (200 - index) * day);
  }
  const { crowd } = accountsIn(world);
  for (const [index, name] of cases.entries()) seeds.addCase(crowd[100 + index]!, name);
  for (const [index, status] of applicants.entries()) seeds.addApplicant(crowd[110 + index]!, status);
  for (const { account, authorizations } of providersIn(world)) {
    for (const direction of authorizations) seeds.payDeposit(account, direction);
  }
}

class Seeds {
  private readonly copies: Record<'staff' | 'applicant', string[]>;

  constructor(
    private readonly world: World,
    private readonly careers: Careers,
  ) {
    const applicant = storedPicture(world, 'contracts/applicant-copy.jpg');
    this.copies = { staff: staffCopiesIn(world), applicant: [applicant] };
  }

  addServing(account: Account, wishes: readonly Wish[], left: number): Contract {
    const application = this.addApplication(account, wishes, 'APPROVED', left - 370 * day);
    return this.addContract(application, 'ACTIVE', left);
  }

  /** A provider with a renewed contract, and a second one that ends soon. */
  addLongServing(account: Account, wishes: readonly Wish[]) {
    const firstGame = wishes[0]!.gameId;
    const first = this.addApplication(
      account,
      wishes.filter(({ gameId }) => gameId === firstGame),
      'APPROVED',
      -540 * day,
    );
    const previous = this.addContract(first, 'EXPIRED', -170 * day);
    this.addContract(first, 'ACTIVE', 195 * day, { previous, kind: 'RENEWAL' });
    const others = wishes.filter(({ gameId }) => gameId !== firstGame);
    this.addContract(this.addApplication(account, others, 'APPROVED', -350 * day), 'ACTIVE', 18 * day);
  }

  addCase(account: Account, name: (typeof cases)[number]) {
    this.openWallet(account);
    const wish = this.wishFor(cases.indexOf(name) + 1);
    setVipLevel(this.world, account, 2);
    const provider = newProvider(this.world, account, 90_000 + cases.indexOf(name));
    provider.primaryGameId = wish.gameId;
    const id = seedId('authorization', 2000 + cases.indexOf(name));
    provider.authorizations.push(newAuthorization(this.world, account, { ...wish, id }));
    providersIn(this.world).push(provider);
    const previous = this.addServing(account, [wish], name === 'penalised' ? 120 * day : -3 * day);
    if (previous.endTime! < this.world.now()) previous.status = 'EXPIRED';
    const { application } = previous;
    const renewal = { previous, kind: 'RENEWAL' } as const;
    if (name === 'renewalUnpaid') {
      const payDeadline = this.world.now() + 27 * day;
      this.addContract(application, 'DEPOSIT_PENDING', 362 * day, { ...renewal, payDeadline });
    }
    if (name === 'renewalRejected') {
      const rejectReason = '第二页签名不清晰，请重新拍摄';
      this.addContract(application, 'REJECTED', 362 * day, { ...renewal, rejectReason });
    }
  }

  addApplicant(account: Account, status: ApplicationStatus) {
    this.openWallet(account);
    const application = this.addApplication(account, [this.wishFor(account.userLevel)], status, -20 * hour);
    if (status === 'CONTRACT_PENDING') this.addContract(application, 'DRAFT', 364 * day);
    if (status === 'REVIEW_PENDING') this.addContract(application, 'PENDING_REVIEW', 364 * day);
    if (status !== 'DEPOSIT_PENDING') return;
    const payDeadline = this.world.now() + 3 * day - hour;
    this.addContract(application, 'DEPOSIT_PENDING', 364 * day, { payDeadline });
  }

  /** Pays the deposit. Some providers have lost a part of it in a dispute. */
  payDeposit(account: Account, { gameId, serviceType }: Pick<Wish, 'gameId' | 'serviceType'>) {
    const { world, careers } = this;
    const key = depositKey(account, { gameId, serviceType });
    const isShort = ['renewalUnpaid', 'penalised'].some(
      (name) => account === accountsIn(world).crowd[100 + cases.indexOf(name as 'penalised')],
    );
    const entry = {
      gameId,
      serviceType,
      ledgerNo: `BZ${careers.deposits.size}`,
      at: world.now() - 160 * day,
    };
    const penalty = {
      ...entry,
      type: 'PENALTY',
      cents: -12_000,
      reason: '迟到 40 分钟，经核实退还老板',
    } as const;
    const payment = { ...entry, type: 'PAY', cents: requiredCents, reason: '' } as const;
    careers.deposits.set(key, isShort ? [payment, { ...penalty, at: entry.at + 90 * day }] : [payment]);
  }

  private wishFor(index: number): Wish {
    const games = gamesIn(this.world);
    const game = games[index % games.length]!;
    return { gameId: game.id, serviceType: 'COMPANION', zoneIds: game.zones.map(({ id }) => id) };
  }

  private openWallet(account: Account) {
    const known = { status: '3', kycStatus: '1', realName: '陈一鸣' } as const;
    Object.assign(walletsIn(this.world).of(account), known);
  }

  private addApplication(
    applicant: Account,
    wishes: readonly Wish[],
    status: ApplicationStatus,
    since: number,
  ): Application {
    const { applications } = this.careers;
    const submittedAt = this.world.now() + since;
    const end = sideRoads[status];
    const steps = end
      ? [...road.slice(0, 3), end]
      : road.slice(0, road.findIndex(([, to]) => to === status) + 1);
    const isAssigned = steps.length > 1;
    const application: Application = {
      id: seedId('application', applications.length),
      applicationNo: `RZ${20_260_001 + applications.length}`,
      applicant,
      intents: wishes.map(({ gameId, serviceType, zoneIds }, index) => ({
        id: seedId('intent', applications.length * 20 + index),
        gameId,
        serviceType,
        zoneIds,
        reviewStatus: ['APPROVED', 'DEPOSIT_PENDING'].includes(status) ? 'APPROVED' : 'PENDING',
        rejectReason: '',
      })),
      submittedAt,
      status,
      version: steps.length,
      adviser: isAssigned ? accountsIn(this.world).named('慧姐') : undefined,
      talkSince: steps.length > 2 ? submittedAt + 2 * hour : undefined,
      rejectReason: status === 'REJECTED' ? end![3] : '',
      log: steps.map(([action, to, by, text], index) => ({
        id: this.world.newId(),
        action,
        from: steps[index - 1]?.[1] ?? '',
        to,
        by,
        text,
        at: submittedAt + index * hour,
        isRenewal: false,
      })),
    };
    applications.push(application);
    return application;
  }

  /** `left` is the remaining time. */
  private addContract(
    application: Application,
    status: Contract['status'],
    left: number,
    known: Partial<Contract> = {},
  ): Contract {
    const { world, careers } = this;
    const endTime = world.now() + left;
    const startTime = endTime - 365 * day;
    const isSigned = status !== 'DRAFT';
    const isChecked = isSigned && status !== 'PENDING_REVIEW';
    const isAgreed = status === 'ACTIVE' || status === 'EXPIRED';
    const contract = newContract(world, {
      id: seedId('contract', careers.contracts.length),
      kind: 'INITIAL',
      account: application.applicant,
      application,
      directions: application.intents,
      status,
      createdAt: startTime,
      startTime,
      endTime,
      staffCopies: this.copies.staff,
      applicantCopies: isSigned ? this.copies.applicant : [],
      submittedAt: isSigned ? startTime + hour : undefined,
      reviewedAt: isChecked ? startTime + 5 * hour : undefined,
      agreedAt: isAgreed ? startTime + 6 * hour : undefined,
      ...known,
    });
    return keepContract(careers, contract);
  }
}
