/*
 * Prepares what HR members see at their desk: their applications, the contracts in signing and
 * figures about their work. The list, the counts and the number of open tasks all start from
 * applicationsInCareOf, so they agree on which applications belong to a member. Nothing is cached,
 * so each call reflects the current statuses.
 */
import type { Account } from '../../accounts';
import { gamesIn } from '../../games/games';
import { timeText, type World } from '../../world';
import { careersIn, initialContractOf } from '../career/records';
import { type Contract, day } from '../contracts/contract';
import { signingRecord } from '../contracts/view';
import { type Application, type ApplicationStatus, isFinished } from '../onboarding/application';
import { intentRecords } from '../onboarding/view';

/** The order of the list: waiting for HR, waiting for others, ended. */
const urgency: readonly ApplicationStatus[] = [
  'ASSIGNED',
  'COMMUNICATING',
  'CONTRACT_PENDING',
  'DEPOSIT_PENDING',
  'REVIEW_PENDING',
];

/**
 * Statuses outside the list rank 5, after the listed ones at 0 to 4. The bare indexOf would give
 * -1 and put ended applications first.
 */
const rankOf = ({ status }: Application) =>
  urgency.includes(status) ? urgency.indexOf(status) : urgency.length;

/** All applications assigned to an HR member. */
export const applicationsInCareOf = (world: World, hr: Account): Application[] =>
  careersIn(world)
    .applications.filter(({ adviser }) => adviser === hr)
    .sort((a, b) => rankOf(a) - rankOf(b) || b.submittedAt - a.submittedAt);

/** An application as HR sees it. */
export function deskApplication(world: World, application: Application) {
  // Undefined until HR has created the first contract.
  const contract = initialContractOf(world, application);
  const { applicant, intents, submittedAt, talkSince } = application;
  const [first] = intents;
  // The single intent fields repeat the first intent and are undefined if there is none. The
  // waiting time is rounded to seconds, so 90400 ms give 90, and it stays undefined until the talk
  // has begun.
  return {
    id: application.id,
    applicationNo: application.applicationNo,
    applicantPublicUserId: applicant.username,
    applicantNickname: applicant.nickname,
    applicantAvatar: applicant.avatar,
    intentGameId: first?.gameId,
    intentGameName: gamesIn(world).find(({ id }) => id === first?.gameId)?.gameName,
    intentServiceType: first?.serviceType,
    intents: intentRecords(world, application),
    status: application.status,
    submittedTime: submittedAt,
    submitToCommunicationSeconds: talkSince && Math.round((talkSince - submittedAt) / 1000),
    hasInitialContract: contract !== undefined,
    depositPayDeadline: application.status === 'DEPOSIT_PENDING' ? contract?.payDeadline : undefined,
    version: application.version,
  };
}

/** A contract as HR sees it. Its dates are in China's time zone. */
export function deskContract(world: World, contract: Contract) {
  const { startTime, endTime, application, previous, kind, staffCopies } = contract;
  const { staffAttachmentUrls, ...record } = signingRecord(world, contract);
  // The two times must come after the spread, as they replace the numeric ones in the record. A
  // missing time stays missing.
  return {
    ...record,
    applicationId: application.id,
    previousContractId: previous?.id,
    contractType: kind,
    startTime: startTime && timeText(startTime),
    endTime: endTime && timeText(endTime),
    attachmentOssIds: staffCopies,
    attachmentUrls: staffAttachmentUrls,
  };
}

/** The open tasks and response times of an HR member. */
export function deskSummary(world: World, hr: Account, activeRelationCount: number) {
  const applications = applicationsInCareOf(world, hr);
  const count = (wanted: ApplicationStatus) => applications.filter(({ status }) => status === wanted).length;
  // Samples are the applications whose talk began in the last 30 days. Without a talk the default
  // of 0 keeps them out.
  const waits = applications
    .filter(({ talkSince = 0 }) => talkSince > world.now() - 30 * day)
    .map(({ talkSince = 0, log, submittedAt }) => {
      // Time before the latest automatic assignment does not count. Without such a log entry the
      // wait runs from the submission.
      const assigned = log.findLast(({ to, action }) => to === 'ASSIGNED' && action === 'AUTO_ASSIGN');
      return talkSince - (assigned?.at ?? submittedAt);
    });
  const seconds = waits.reduce((sum, wait) => sum + wait, 0) / 1000;
  // Waits of 60000 and 120000 ms add up to 180 seconds and average 90. With no samples the average
  // is null, as 0 / 0 would give NaN.
  return {
    assignedCount: count('ASSIGNED'),
    communicatingCount: count('COMMUNICATING'),
    contractPendingCount: count('CONTRACT_PENDING'),
    reviewPendingCount: count('REVIEW_PENDING'),
    depositPendingCount: count('DEPOSIT_PENDING'),
    activeRelationCount,
    averageFirstHandlingSeconds30d: waits.length ? Math.round(seconds / waits.length) : null,
    firstHandlingSampleCount30d: waits.length,
  };
}

/**
 * Counts every unfinished application, including those that wait for the applicant or the review.
 */
export const openTasksOf = (world: World, hr: Account): number =>
  applicationsInCareOf(world, hr).filter((application) => !isFinished(application)).length;
