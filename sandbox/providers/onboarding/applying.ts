/*
 * Creates applications and moves them through the early stages: submission, assignment, talk, and
 * the exits by cancelling or rejecting. apply runs its checks before it stores anything, and the
 * later functions refuse an application whose status does not fit. Status changes go through
 * takeStep, which logs them, raises the version and sends the notices; when an initial contract
 * exists, a rejection goes through endContract instead. Fields such as the adviser or the reject
 * reason are set before the step, so that it already sees them.
 */
import { type Account, accountsIn, demoPhones, isStaff } from '../../accounts';
import { post } from '../../chat/posts';
import { contents } from '../../chat/seeds/contents';
import { gamesIn } from '../../games/games';
import { vipLevelOf } from '../../member/memberships';
import { vipLevels } from '../../member/vip_levels';
import { refuse } from '../../routes';
import { receptionsIn, textOf } from '../../staff/reception';
import { walletsIn } from '../../wallet/wallets';
import type { World } from '../../world';
import { careersIn, firstApprovedOf, initialContractOf, openApplicationOf } from '../career/records';
import { day } from '../contracts/contract';
import { endContract } from '../contracts/steps';
import { providerOf } from '../providers';
import { liveDirections } from '../rights/authorization';
import { type Application, type Direction, type Intent, isFinished, isSameDirection } from './application';
import { checkVersion, takeStep } from './steps';

/** The reason why an account may not apply, or "". */
export function applicationBlock(world: World, account: Account): string {
  const { kycStatus, status } = walletsIn(world).of(account);
  if (isStaff(account)) return '平台客服不能申请成为大神';
  if (kycStatus !== '1') return '请先完成实名认证';
  // An account that is no provider yet passes, since undefined differs from DISABLED. Only an
  // existing, disabled provider is held back.
  const mayWork = providerOf(world, account)?.status !== 'DISABLED';
  return status === '3' && mayWork ? '' : '当前暂不能提交大神申请';
}

export type Wish = Direction & { zoneIds: string[] };

/**
 * Refusals come before the push, so a refused request leaves no application behind. The order also
 * decides which reason the applicant reads when several apply.
 */
export function apply(world: World, account: Account, wishes: Wish[]): Application {
  const block = applicationBlock(world, account);
  if (block) refuse(block);
  if (openApplicationOf(world, account)) refuse('已有进行中的入驻申请');
  if (providerOf(world, account)?.quota.grace) refuse('额度调整宽限中，请先处理需要保留的方向');
  if (!wishes.length) refuse('请选择服务方向');
  // Each wish is first checked against its game alone; only then are the wishes counted together
  // with the live directions.
  for (const wish of wishes) checkWish(world, wish);
  checkLimits(world, account, wishes);
  // The number continues from the count of stored applications: with three stored, the next is
  // RZ20260004. Removing entries from that list would make numbers repeat.
  const application: Application = {
    id: world.newId(),
    applicationNo: `RZ${20_260_001 + careersIn(world).applications.length}`,
    applicant: account,
    intents: wishes.map((wish) => newIntent(world, wish)),
    submittedAt: world.now(),
    status: 'WAITING_ASSIGNMENT',
    version: 0,
    rejectReason: '',
    log: [],
  };
  careersIn(world).applications.push(application);
  // The log is still empty, so writeLog records an empty status before this step. No new status is
  // given, so the application keeps waiting, while its version goes from 0 to 1. No notice goes
  // out, as the applicant acted and there is no adviser yet.
  takeStep(world, application, {
    action: 'SUBMIT',
    title: '入驻申请已提交',
    text: `申请 ${wishes.length} 个服务方向`,
    by: account,
  });
  return application;
}

/**
 * The wish is spread first, so the id and review state set here win over fields of the same name.
 */
const newIntent = (world: World, wish: Wish): Intent => ({
  ...wish,
  id: world.newId(),
  reviewStatus: 'PENDING',
  rejectReason: '',
});

function checkWish(world: World, { gameId, serviceType, zoneIds }: Wish) {
  const game = gamesIn(world).find(({ id }) => id === gameId) ?? refuse('游戏不存在');
  const isOpen = game.serviceTypes.some(
    (one) => one.serviceType === serviceType && one.onboardingEnabled === '1',
  );
  if (!isOpen) refuse(`${game.gameName}的这个服务方向暂未开放入驻`);
  // A game with zones needs at least one of them. For a game without zones the list must be empty,
  // because any id would be unknown.
  const known = game.zones.map(({ id }) => id);
  if (known.length && !zoneIds.length) refuse(`请选择${game.gameName}的接单区服`);
  if (zoneIds.some((id) => !known.includes(id))) refuse('请选择有效的区服');
}

function checkLimits(world: World, account: Account, wishes: Wish[]) {
  const live = liveDirections(world, account);
  // A wish is a repeat if it equals a live direction or an earlier wish in the same request. The
  // slice ends before the wish itself, which would otherwise match.
  const isTwice = (wish: Wish, index: number) =>
    [...live, ...wishes.slice(0, index)].some((one) => isSameDirection(one, wish));
  if (wishes.some(isTwice)) refuse('所选服务方向已开通，请勿重复申请');
  const all = [...live, ...wishes];
  const gameIds = [...new Set(all.map(({ gameId }) => gameId))];
  // The level serves as an index, so level 0 needs an entry too. Live and new directions count
  // together: with maxGames at 2, a provider live in one game who wishes for two others reaches 3
  // and is refused.
  const { maxGames, maxServicesPerGame } = vipLevels[vipLevelOf(world, account)]!;
  if (gameIds.length > maxGames) refuse(`当前权益最多服务 ${maxGames} 个游戏`);
  const isTooMuch = (id: string) => all.filter(({ gameId }) => gameId === id).length > maxServicesPerGame;
  if (gameIds.some(isTooMuch)) refuse(`当前权益每个游戏最多 ${maxServicesPerGame} 个服务方向`);
}

export function cancelApplication(world: World, application: Application, version: number, reason: string) {
  checkVersion(application, version);
  // From the contract stage on, the applicant can no longer cancel.
  if (!['WAITING_ASSIGNMENT', 'ASSIGNED', 'COMMUNICATING'].includes(application.status))
    refuse('当前阶段不能取消申请');
  takeStep(world, application, {
    action: 'CANCEL',
    to: 'CANCELLED',
    title: '入驻申请已取消',
    text: reason,
    by: application.applicant,
  });
}

/** The accounts of HR. */
export const advisersIn = (world: World): Account[] =>
  [accountsIn(world).withPhone(demoPhones.hr)].filter((account) => account !== undefined);

/** Assigns the provider's own adviser, or another one after a day of waiting. */
export function assignAdviser(world: World, application: Application) {
  if (application.status !== 'WAITING_ASSIGNMENT') refuse('申请已分配');
  // While the reception is not available the list is empty. The function then returns without a
  // change, and the application keeps waiting for a later call.
  const available = receptionsIn(world).hr.workStatus === 'AVAILABLE' ? advisersIn(world) : [];
  const own = firstApprovedOf(world, application.applicant)?.adviser;
  const isUrgent = world.now() - application.submittedAt >= day;
  // During the first day a returning provider gets their own adviser or nobody. After that, or for
  // an applicant without one, the first available adviser takes over.
  const adviser = own && !isUrgent ? available.find((one) => one === own) : available[0];
  if (!adviser) return;
  // Has to be set before the step, because takeStep sends the adviser's notice only if there is
  // one.
  application.adviser = adviser;
  takeStep(world, application, {
    action: 'AUTO_ASSIGN',
    to: 'ASSIGNED',
    title: '已匹配入驻顾问',
    text: `由 ${adviser.nickname} 跟进`,
  });
}

/** Refuses HR members who are not the adviser. */
export function checkAdviser({ adviser }: Application, hr: Account) {
  if (adviser !== hr) refuse('这份申请由其他同事负责', 403);
}

/** Starts the talk with the adviser's welcome text. */
export function startTalk(world: World, hr: Account, application: Application, version: number) {
  // The adviser is checked before the version, so an HR member from another case gets a 403 and
  // not the advice to refresh.
  checkAdviser(application, hr);
  checkVersion(application, version);
  if (application.status !== 'ASSIGNED') refuse('这份申请已经开始沟通');
  application.talkSince = world.now();
  takeStep(world, application, {
    action: 'START_COMMUNICATION',
    to: 'COMMUNICATING',
    title: '入驻顾问已联系你',
    text: `${hr.nickname} 开始沟通`,
    by: hr,
  });
  // Posted after all checks and the step, so a refused start sends no welcome.
  const welcome = textOf(receptionsIn(world).hr.welcome);
  post(world, { from: hr, userId: application.applicant.imUserId, content: contents.text(welcome) });
}

/** Rejects an application in any open status. */
export function rejectApplication(world: World, application: Application, reason: string) {
  if (isFinished(application)) refuse('申请已结束');
  application.rejectReason = reason;
  for (const intent of application.intents) intent.reviewStatus = 'REJECTED';
  const step = { action: 'REJECT', title: '入驻申请未通过', text: reason } as const;
  const contract = initialContractOf(world, application);
  // With an initial contract, endContract receives the step along with the application's target
  // status. Only without one is the step taken here, so the two branches must stay exclusive.
  if (contract) endContract(world, contract, reason, { ...step, applicationTo: 'REJECTED' });
  else takeStep(world, application, { ...step, to: 'REJECTED' });
}
