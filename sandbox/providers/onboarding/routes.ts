/*
 * Serves the applicant's side of onboarding: reading the application and its progress, applying,
 * cancelling and handling the first contract. Reading goes by the latest application, finished or
 * not, so a rejected or cancelled one can still be shown. Changes go to apply, cancelApplication
 * and saveApplicantCopies, which get the caller's own records.
 */
import type { ServiceType } from '../../games/games';
import { repeatable } from '../../repeats';
import { type Call, refuse } from '../../routes';
import { applicationsOf, initialContractOf, openApplicationOf } from '../career/records';
import { contractWith, saveApplicantCopies } from '../contracts/signing';
import { signingRecord } from '../contracts/view';
import { apply, cancelApplication, type Wish } from './applying';
import { applicationRecord, logRecord } from './view';

export const onboardingRoutes = repeatable({
  'GET /app/provider/onboarding/me': (call) => {
    const application = latestOf(call);
    return application && applicationRecord(call.world, application);
  },

  'GET /app/provider/onboarding/me/progress': (call) =>
    (latestOf(call)?.log ?? []).filter(({ isRenewal }) => !isRenewal).map(logRecord),

  'POST /app/provider/onboarding/apply': (call) => {
    if (!call.flag('agreementAccepted')) refuse('请先同意入驻协议');
    return applicationRecord(call.world, apply(call.world, call.me, wishesOf(call)));
  },

  'PUT /app/provider/onboarding/cancel': ({ world, me, int, text }) => {
    // Looks for the open application, not the latest, so a finished one is never handed to
    // cancelApplication.
    const application = openApplicationOf(world, me) ?? refuse('没有进行中的入驻申请');
    cancelApplication(world, application, int('version'), text('reason'));
  },

  'GET /app/provider/onboarding/contract': (call) => {
    const application = latestOf(call);
    const contract = application && initialContractOf(call.world, application);
    return contract && signingRecord(call.world, contract);
  },

  'PUT /app/provider/onboarding/contract/:id/applicant-copy': (call) =>
    saveApplicantCopies(
      call.world,
      contractWith(call.world, call.me, call.param('id')),
      call.int('version'),
      call.texts('attachmentOssIds'),
    ),
});

/**
 * Relies on applicationsOf listing the newest last. An account that never applied gives undefined.
 */
const latestOf = ({ world, me }: Call) => applicationsOf(world, me).at(-1);

/**
 * Only shapes the input: a missing list becomes empty, which apply refuses, and the cast to
 * ServiceType proves nothing. checkWish later rejects unknown games, services and zones.
 */
const wishesOf = ({ sent }: Call): Wish[] =>
  (Array.isArray(sent.intents) ? sent.intents : []).map(({ gameId, serviceType, zoneIds }) => ({
    gameId: String(gameId),
    serviceType: String(serviceType) as ServiceType,
    zoneIds: Array.isArray(zoneIds) ? zoneIds.map(String) : [],
  }));
