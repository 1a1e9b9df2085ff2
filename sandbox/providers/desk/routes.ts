/*
 * Serves the HR workbench: lists, details and actions for applications, contracts and provider
 * relations. Handlers for a single case go through applicationOf, renewalOf or relationOf, which
 * first check that the caller is HR and then search only the caller's own cases, so a colleague's
 * case answers 404 just like an unknown id. The list and summary handlers call checkHr themselves.
 * Most changes are handed on to the onboarding and contract functions; only the membership level
 * is set right here.
 */
import { membershipOf, vipLevelOf } from '../../member/memberships';
import { vipLevelName, vipLevels } from '../../member/vip_levels';
import { sendNotice } from '../../notices/notices';
import { repeatable } from '../../repeats';
import { type Call, pageOf, refuse } from '../../routes';
import { receptionRoutes, receptionsIn, receptionView } from '../../staff/reception';
import { careersIn, initialContractOf } from '../career/records';
import type { Contract } from '../contracts/contract';
import { createContract, saveStaffCopies, type Terms } from '../contracts/signing';
import { adviserOf } from '../contracts/steps';
import type { Application } from '../onboarding/application';
import { advisersIn, startTalk } from '../onboarding/applying';
import { logRecord } from '../onboarding/view';
import {
  applicationsInCareOf,
  deskApplication,
  deskContract,
  deskSummary,
  openTasksOf,
} from './applications';
import { archiveOf, type Relation, relationRecord, relationsOf } from './relations';

/** The routes of the HR workbench. Each HR member only sees their own cases. */
export const hrDeskRoutes = repeatable({
  'GET /app/staff/hr/me': ownProfile,
  ...receptionRoutes('hr', ownProfile),

  'GET /app/staff/hr/summary': (call) => {
    // No lookup by id happens here that would check the role, so the handler has to do it before
    // it reads anything.
    checkHr(call);
    return deskSummary(call.world, call.me, relationsOf(call.world, call.me).length);
  },

  'GET /app/staff/hr/applications': (call) => {
    checkHr(call);
    const { world, me, text } = call;
    // An empty filter lets all rows through. Filled ones must both match exactly: status ASSIGNED
    // plus a username leaves only that applicant's assigned applications.
    const rows = applicationsInCareOf(world, me).filter(
      ({ status, applicant }) =>
        (!text('status') || status === text('status')) &&
        (!text('publicUserId') || applicant.username === text('publicUserId')),
    );
    return pageOf(
      rows.map((application) => deskApplication(world, application)),
      call,
    );
  },

  'GET /app/staff/hr/applications/:id': (call) => deskApplication(call.world, applicationOf(call)),

  /** Newest first. */
  'GET /app/staff/hr/applications/:id/logs': (call) =>
    pageOf(applicationOf(call).log.toReversed().map(logRecord), call),

  'POST /app/staff/hr/applications/:id/actions': (call) => {
    // Any other action is refused before the application is even looked up. startTalk then checks
    // adviser, version and status itself.
    if (call.text('action') !== 'START_COMMUNICATION') refuse('暂不支持这个操作');
    startTalk(call.world, call.me, applicationOf(call), call.int('version'));
  },

  'GET /app/staff/hr/applications/:id/im-target': (call) => {
    const { applicant, talkSince } = applicationOf(call);
    // The condition is the time startTalk has set, not the current status, so the chat target
    // stays available in the later stages too.
    if (talkSince === undefined) refuse('请先开始沟通，再联系申请人');
    const { username, nickname, avatar, imUserId } = applicant;
    return { publicUserId: username, nickname, avatar, imUserId };
  },

  'GET /app/staff/hr/applications/:id/initial-contract': (call) => {
    // An application without a contract is a normal case here and answers with no contract instead
    // of a refusal.
    const contract = initialContractOf(call.world, applicationOf(call));
    return contract && deskContract(call.world, contract);
  },

  'POST /app/staff/hr/applications/:id/initial-contract': (call) => {
    const application = applicationOf(call);
    // The client sends no application version for this step. A page opened before the contract
    // existed is caught by this check and told to refresh.
    if (initialContractOf(call.world, application)) refuse('这份申请已有合同，请刷新后查看', 409);
    return createContract(call.world, call.me, application, application.version, termsOf(call)).id;
  },

  'PUT /app/staff/hr/applications/:id/initial-contract/:contractId': (call) => {
    const contract = initialContractOf(call.world, applicationOf(call));
    // The id in the path must be that of this application's initial contract. A renewal, another
    // application's contract or a missing contract all fail the comparison.
    if (contract?.id !== call.param('contractId')) return refuse('合同不存在');
    return saveStaffCopies(call.world, call.me, contract, call.int('version'), termsOf(call));
  },

  'GET /app/staff/hr/renewals/:id': (call) => deskContract(call.world, renewalOf(call)),

  'PUT /app/staff/hr/renewals/:id': (call) =>
    saveStaffCopies(call.world, call.me, renewalOf(call), call.int('version'), termsOf(call)),

  'GET /app/staff/hr/relations': (call) => {
    checkHr(call);
    const { world, me, text } = call;
    const rows = relationsOf(world, me).filter(
      ({ provider }) => !text('publicUserId') || provider.account.username === text('publicUserId'),
    );
    return pageOf(
      rows.map((relation) => relationRecord(world, relation)),
      call,
    );
  },

  'GET /app/staff/hr/relations/:id': (call) => archiveOf(call.world, relationOf(call)),

  /** Does not change when the membership ends. */
  'PUT /app/staff/hr/relations/:id/vip-level': (call) => {
    const { world, int, text } = call;
    const { account } = relationOf(call).provider;
    const level = int('vipLevel');
    // Level 0 is refused together with levels beyond the table, although index 0 of the table may
    // be filled.
    if (!level || !vipLevels[level]) refuse('权益等级不存在');
    // vipLevelOf gives 0 once the membership has lapsed. The stored level alone would not show
    // that.
    if (!vipLevelOf(world, account)) refuse('权益已过期，开通后才能调整等级');
    // Writes to the membership object in place and leaves its expiry alone, which is why the
    // notice falls back to saying that the term is unchanged when the reason is blank.
    membershipOf(world, account).level = level;
    sendNotice(world, account, {
      domain: 'HR',
      receiverRole: 'PROVIDER',
      title: `权益等级已调整为${vipLevelName(level)}`,
      content: text('reason').trim() || '有效期不变',
      targetType: 'MEMBER_CENTER',
    });
  },
});

/** The profile of an HR member. */
function ownProfile(call: Call) {
  // This function is used directly as a route handler, so it must check the role itself.
  checkHr(call);
  const { world, me } = call;
  return {
    id: me.id,
    staffNo: 'HR001',
    publicUserId: me.username,
    nickname: me.nickname,
    avatar: me.avatar,
    activeTaskCount: openTasksOf(world, me),
    maxActiveTasks: 20,
    scopes: [],
    ...receptionView(receptionsIn(world).hr, 'onboardingWelcome'),
  };
}

/** Refuses all accounts except HR. */
function checkHr({ world, me }: Pick<Call, 'world' | 'me'>) {
  // Compares account objects, not ids, so the caller must be the very object that advisersIn
  // returns.
  if (!advisersIn(world).includes(me)) refuse('当前账号不是入驻顾问', 403);
}

/**
 * An application still waiting for assignment has no adviser, so no HR member can open it by id.
 */
function applicationOf(call: Call): Application {
  checkHr(call);
  const { world, me, param } = call;
  return (
    careersIn(world).applications.find(({ id, adviser }) => id === param('id') && adviser === me) ??
    refuse('申请不存在，或已由其他同事负责', 404)
  );
}

/**
 * The id of an initial contract is not found here, even for its adviser, because the kind must
 * match as well.
 */
function renewalOf(call: Call): Contract {
  checkHr(call);
  const { world, me, param } = call;
  return (
    careersIn(world).contracts.find(
      (contract) =>
        contract.id === param('id') && contract.kind === 'RENEWAL' && adviserOf(world, contract) === me,
    ) ?? refuse('续约合同不存在，或已由其他同事负责', 404)
  );
}

/**
 * The id is that of the first approved application, as sent by relationRecord. The id of a later
 * application by the same provider finds nothing.
 */
function relationOf(call: Call): Relation {
  checkHr(call);
  const { world, me, param } = call;
  return (
    relationsOf(world, me).find(({ application }) => application.id === param('id')) ??
    refuse('大神不存在，或已由其他同事负责', 404)
  );
}

/** Dates are sent as times without a time zone, which means China's. */
const termsOf = (call: Call): Terms => ({
  startTime: timeOf(call.text('startTime')),
  endTime: timeOf(call.text('endTime')),
  ossIds: call.texts('attachmentOssIds'),
});

/**
 * With the offset added, 2026-01-01T00:00:00 becomes 16:00 UTC on the day before. Empty or
 * malformed text parses to NaN, which turns into 0, so the contract functions receive a number in
 * any case.
 */
const timeOf = (text: string): number => Date.parse(`${text}+08:00`) || 0;
