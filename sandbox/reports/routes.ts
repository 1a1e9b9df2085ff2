import { accountWith } from '../control';
import { pageOf, type Routes, refuse } from '../routes';
import type { World } from '../world';
import { type Penalty, penalise, penaltiesIn, penaltyRow } from './penalties';
import {
  type Decision,
  decide,
  fileReport,
  reasonsFor,
  reportRow,
  reportsIn,
  reportTarget,
  targetRow,
} from './reports';

export const reportRoutes: Routes = {
  'GET /app/report/blackroom': ({ world, int }) =>
    penaltiesIn(world)
      .rows.slice(0, int('limit', 20))
      .map((penalty) => penaltyRow(world, penalty)),

  'GET /app/report/blackroom/:id': ({ world, param }) => {
    const penalty = penaltiesIn(world).rows.find(({ id }) => id === param('id'));
    return penalty ? penaltyRow(world, penalty) : refuse('公示记录不存在');
  },

  'GET /app/report/reasons': ({ text }) => reasonsFor(text('sceneType')),

  'GET /app/report/target': ({ world, text }) =>
    targetRow(world, reportTarget(world, text('account').trim())),

  'POST /app/report/user': ({ world, me, text, texts }) => {
    const evidence = texts('evidenceOssIds');
    const { id } = fileReport(world, me, {
      target: text('targetPublicUserId'),
      scene: text('sceneType'),
      reasonCode: text('reasonCode'),
      content: text('content').trim(),
      evidence,
    });
    return { id };
  },

  'GET /app/report/my': (call) => {
    const own = reportsIn(call.world).rows.filter(({ reporter }) => reporter === call.me);
    return pageOf(own.map(reportRow), call);
  },

  'GET /app/report/my/:id': ({ world, me, param }) => {
    const report = reportsIn(world).rows.find(({ id, reporter }) => id === param('id') && reporter === me);
    return report ? reportRow(report) : refuse('举报记录不存在');
  },
};

export const reportControls = {
  penalise(
    world: World,
    {
      phone,
      scope = 'COMMUNITY',
      reason = '违反社区规范',
      duration = '7d',
      bans = { banPost: '1' },
    }: { phone: string } & Partial<Pick<Penalty, 'scope' | 'reason' | 'duration' | 'bans'>>,
  ) {
    penalise(world, accountWith(world, phone), { scope, reason, duration, bans });
  },

  /** Decides the latest report of a user. A ban is also shown on the public board. */
  decideReport(
    world: World,
    {
      phone,
      status = 'APPROVED',
      resultAction = '',
      publicReply = '',
      banDurationCode = '7d',
    }: { phone: string } & Partial<Decision>,
  ) {
    const reporter = accountWith(world, phone);
    const report = reportsIn(world).rows.find((one) => one.reporter === reporter);
    if (!report) throw new Error(`${phone} has reported nobody`);
    decide(world, report, { status, resultAction, publicReply, banDurationCode });
    if (resultAction !== 'BAN') return;
    const { reasonName } = report.reason;
    penalise(world, report.target, {
      scope: 'ACCOUNT',
      reason: reasonName,
      duration: banDurationCode,
      bans: {},
    });
  },
};
