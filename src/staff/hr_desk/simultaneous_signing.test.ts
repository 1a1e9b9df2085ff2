import { reaction } from 'mobx';
import { expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, signIn } from '@/core/testing';
import { fetchContractArchive } from '@/provider/contracts/contracts_api';
import type { ContractCopies } from '@/provider/contracts/copies/contract_copies';
import { ContractDepositScreen } from '@/provider/contracts/deposit/deposit_screen';
import { ContractDetailScreen } from '@/provider/contracts/pages/contract_detail_screen';
import { ContractRenewalScreen } from '@/provider/contracts/pages/contract_renewal_screen';
import { isCancellable } from '@/provider/onboarding/application';
import { OnboardingScreen } from '@/provider/onboarding/onboarding_page/onboarding_screen';
import { openDraft } from '@/ui_kit/inputs/form_draft';
import { replaceAll } from '@/ui_kit/navigation';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import { takePlatformStep } from '../../../sandbox/providers/career/platform';
import { contractsOf, openApplicationOf } from '../../../sandbox/providers/career/records';
import { day, takesCopies } from '../../../sandbox/providers/contracts/contract';
import { requestRefund } from '../../../sandbox/providers/contracts/refunds';
import { requestRenewal, withdrawRenewal } from '../../../sandbox/providers/contracts/renewals';
import { saveApplicantCopies } from '../../../sandbox/providers/contracts/signing';
import { cancelApplication } from '../../../sandbox/providers/onboarding/applying';
import { storedPicture } from '../../../sandbox/resources';
import type { Sandbox } from '../../../sandbox/server';
import { seededRandom } from '../../../sandbox/testing';
import { answerUntil, watchChanges } from '../testing';
import { HrApplicationDetailScreen } from './applications/application_detail_screen';
import { dayFromToday } from './contract/contract_days';
import { HrContractScreen } from './contract/hr_contract_screen';
import { fetchHrApplications, fetchHrRelations } from './hr_api';

/** Applicants, and providers whose contracts have ended or end soon. */
const phones = ['13600001110', '13600001111', '13600001112', '13600001113', '13600001100', '13600001102'];

type Job = [name: string, run: () => Promise<unknown>];
type Pick = <T>(choices: readonly T[]) => T;

function addCopy(key: string, copies: ContractCopies, ossId: string) {
  const draft = openDraft(`contract_copies_${key}`, { copies: copies.items });
  if (!copies.items.length) draft.change({ copies: [{ ossId, url: '', name: '' }] });
}

/** What the app offers an applicant or provider. */
async function ownJobs(scope: ScreenScope, ossId: string): Promise<Job[]> {
  const jobs: Job[] = [];
  const onboarding = new OnboardingScreen(scope, undefined, () => {});
  await onboarding.load();
  const { application, selection, copies, isSelecting } = onboarding;
  if (isSelecting && !selection.wishes.length) {
    const game = selection.games.find(({ id }) => !selection.opened.has(id))!;
    onboarding.toggleDirection(game, 'COMPANION');
    onboarding.setZones({ gameId: game.id, serviceType: 'COMPANION' }, [game.zones[0]!.id]);
  }
  onboarding.isAgreed = true;
  if (isSelecting) jobs.push(['apply', onboarding.submit]);
  else if (isCancellable(application!)) jobs.push(['cancel', onboarding.cancel]);
  if (copies.isOpen) {
    addCopy(onboarding.contract!.id, copies, ossId);
    jobs.push(['submit copies', onboarding.submitCopies]);
  }
  const signing = new ContractRenewalScreen(scope, () => {});
  await signing.load();
  if (signing.isEditable) {
    addCopy(signing.renewal!.id, signing.copies, ossId);
    jobs.push(['submit copies', signing.submit], ['withdraw', signing.withdraw]);
  }
  for (const contract of await fetchContractArchive()) {
    const { renew } = new ContractDetailScreen(scope, contract, true, () => {});
    if (contract.canRequestRenewal) jobs.push(['renew', renew]);
    const screen = new ContractDepositScreen(scope, contract.contractNo);
    await screen.load();
    if (screen.deposit?.canApplyRefund) jobs.push(['request refund', screen.requestRefund]);
  }
  return jobs;
}

/** What the app offers HR. */
async function hrJobs(scope: ScreenScope, ossId: string): Promise<Job[]> {
  const jobs: Job[] = [];
  const prepareContract = async (applicationId: string, renewalId?: string) => {
    const screen = new HrContractScreen(scope, { applicationId, renewalId });
    await screen.load();
    if (!screen.isEditable) return;
    const key = renewalId ?? applicationId;
    const days = { start: dayFromToday(-1), end: dayFromToday(400) };
    openDraft(`hr_contract_${key}`, screen.savedDays).change(days);
    addCopy(key, screen.copies, ossId);
    jobs.push(['save contract', screen.save]);
  };
  for (const application of (await fetchHrApplications(1)).rows) {
    const { id, status } = application;
    const { start } = new HrApplicationDetailScreen(scope, id, application);
    if (status === 'ASSIGNED') jobs.push(['start', start]);
    if (['COMMUNICATING', 'CONTRACT_PENDING'].includes(status)) await prepareContract(id);
  }
  for (const { renewalContractId, applicationId } of (await fetchHrRelations(1)).rows) {
    if (renewalContractId) await prepareContract(applicationId, renewalContractId);
  }
  return jobs;
}

/** Takes a random step for the platform, the other side, or the same user on another phone. */
function interfere({ world, control }: Sandbox, phone: string, ossId: string, pick: Pick) {
  const account = accountWith(world, phone);
  const application = openApplicationOf(world, account)!;
  const contract = contractsOf(world, account).at(-1)!;
  const goOn = () => takePlatformStep(world, account);
  const steps: (() => unknown)[] = [
    ...[goOn, goOn, goOn],
    () => cancelApplication(world, application, application.version, ''),
    () => control.reviewContract({ phone, reject: '看不清' }),
    () => takesCopies(contract) && saveApplicantCopies(world, contract, contract.version, [ossId]),
    () => requestRenewal(world, contract),
    () => withdrawRenewal(world, contract, contract.version),
    () => requestRefund(world, contract),
    () => control.reviewRefund({ phone }),
  ];
  try {
    pick(steps)();
  } catch {
    // The step is not possible at this moment.
  }
}

const title = 'everybody gets an answer, and hears of success exactly if their own change was made (%i)';
test.each([4, 6])(title, { timeout: 60_000 }, async (seed) => {
  const sandbox = await connectSandbox();
  const ossId = storedPicture(sandbox.world, 'contracts/applicant-copy.jpg');
  const roll = seededRandom(seed);
  const pick: Pick = (choices) => choices[roll(choices.length)]!;
  const told: { tone: string; text: string }[] = [];
  const unsubscribe = reaction(
    () => toasts.current,
    (toast) => toast && told.push(toast),
  );

  for (let step = 0; step < 100; step++) {
    if (step % 40 === 39) sandbox.control.moveClock({ ms: 25 * day });
    const isHr = roll(3) === 0;
    const phone = isHr ? demoPhones.hr : pick(phones);
    await signIn(phone);
    replaceAll(pages.mainShell);
    const scope = new ScreenScope();
    const jobs = await (isHr ? hrJobs : ownJobs)(scope, ossId);
    if (!jobs.length) continue;
    const [name, run] = pick(jobs);
    const way = pick(['once', 'with a lost answer', 'with a lost answer', 'twice', 'and goes back']);
    const disturb = () => roll(2) && interfere(sandbox, isHr ? pick(phones) : phone, ossId, pick);
    disturb();
    told.length = 0;
    const accepted = new Set<string>();
    const stopWatching = watchChanges(accepted, way === 'with a lost answer');

    const work = Promise.all([run(), way === 'twice' && run()]);
    if (way === 'and goes back') scope.close();
    await answerUntil(work, disturb);
    stopWatching();
    scope.close();
    const what = `step ${step}: ${phone}, ${name} ${way}, told "${told.map(({ text }) => text)}"`;
    const successes = told.filter(({ tone }) => tone === 'success');
    expect([what, successes.length, told.length > 0]).toEqual([what, accepted.size, true]);
  }
  unsubscribe();
  await sandbox.stop();
});
