/*
 * Records each step of an application and tells the people concerned. takeStep is the way to
 * change a status: it writes the log, ends tasks, sets the status, raises the version and then
 * sends notices, in that order. writeLog also works alone, for entries that leave the
 * application's status and version untouched. checkVersion compares the number a client sent with
 * the current one before a change.
 */
import type { Account } from '../../accounts';
import { endTasks, sendNotice } from '../../notices/notices';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { type Application, type ApplicationAction, type ApplicationStatus, isApproved } from './application';

export interface Step {
  action: ApplicationAction;
  /**
   * Left out when the status stays the same, as on submission.
   */
  to?: ApplicationStatus;
  title: string;
  /** Both sides read it. */
  text: string;
  /** Undefined for steps of the platform and timed events. */
  by?: Account;
  /**
   * Defaults to the current world time.
   */
  at?: number;
}

/** Refuses a change with an outdated version. */
export function checkVersion({ version }: { version: number }, sent: number) {
  if (sent !== version) refuse('状态已更新，请刷新后重试', 409);
}

export function writeLog(world: World, application: Application, step: Step, isRenewal = false) {
  const { action, to = application.status, by, text, at = world.now() } = step;
  // Whoever acts and is not the applicant is logged as HR.
  const role = by === undefined ? 'PLATFORM' : by === application.applicant ? 'APPLICANT' : 'HR';
  const from = application.log.length ? application.status : '';
  application.log.push({ id: world.newId(), action, from, to, by: role, text, at, isRenewal });
}

/** Every change of an application goes through here, which logs it and notifies both sides. */
export function takeStep(world: World, application: Application, step: Step) {
  // Must run before the status is assigned, since the log takes the old status from the
  // application.
  writeLog(world, application, step);
  // Tasks are ended only when the status really changes, and before the new notices go out under
  // the same number.
  if (step.to && step.to !== application.status) endTasks(world, application.applicationNo);
  application.status = step.to ?? application.status;
  application.version += 1;
  const { applicant, adviser, status, id, applicationNo } = application;
  const notice = {
    domain: 'HR',
    bizNo: applicationNo,
    title: step.title,
    content: step.text,
    targetId: id,
  } as const;
  // Whoever took the step gets no notice of it; a platform step reaches both sides.
  if (step.by !== applicant) {
    sendNotice(world, applicant, {
      ...notice,
      receiverRole: 'APPLICANT',
      bizType: isApproved(application) ? `APPLICATION_${status}` : status,
      targetType: status === 'DEPOSIT_PENDING' ? 'CONTRACT_DEPOSIT' : 'ONBOARDING_PROGRESS',
      actionRequired: ['CONTRACT_PENDING', 'DEPOSIT_PENDING'].includes(status),
    });
  }
  if (adviser && step.by !== adviser) {
    sendNotice(world, adviser, {
      ...notice,
      bizType: status,
      content: `${applicant.nickname}：${step.text}`,
      targetType: 'HR_APPLICATION_DETAIL',
      actionRequired: status === 'ASSIGNED',
    });
  }
}
