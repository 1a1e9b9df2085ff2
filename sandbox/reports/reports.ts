import { type Account, accountsIn, demoPhones } from '../accounts';
import { sendNotice } from '../notices/notices';
import { addressOfPicture } from '../profile/preset_images';
import { providerOf } from '../providers/providers';
import { refuse } from '../routes';
import { seedId } from '../seed_ids';
import { timeText, type World, worldPart } from '../world';

/** A report about another user. */
interface Report {
  readonly id: string;
  readonly reporter: Account;
  readonly target: Account;
  readonly reason: ReportReason;
  content: string;
  /** The URLs of the pictures. */
  evidenceUrls: string[];
  status: 'PENDING' | 'APPROVED' | 'REJECTED' | 'CLOSED';
  resultAction: '' | 'WARN' | 'BAN';
  publicReply: string;
  banDurationCode: string;
  handledAt: number | undefined;
  readonly createdAt: number;
}

interface ReportReason {
  reasonCode: string;
  reasonName: string;
  description: string;
  evidenceMaxCount: number;
  contentRequired: boolean;
  contentMaxLength: number;
  userSubmitTip: string;
}

const reason = (
  reasonCode: string,
  reasonName: string,
  description: string,
  rules: Partial<ReportReason> = {},
): ReportReason => ({
  reasonCode,
  reasonName,
  description,
  evidenceMaxCount: 9,
  contentRequired: false,
  contentMaxLength: 1000,
  userSubmitTip: '',
  ...rules,
});

const everywhere = [
  reason('OFF_PLATFORM', '引导私下交易', '要求脱离平台付款或下单', {
    userSubmitTip: '请写明对方的收款方式，并上传聊天和付款截图',
  }),
  reason('ABUSE', '辱骂骚扰', '言语攻击、威胁或持续骚扰', { evidenceMaxCount: 3 }),
  reason('FAKE_IDENTITY', '冒充他人', '冒用平台客服、大神或他人的资料'),
  reason('OTHER', '其他违规', '以上都不符合时选择', { contentRequired: true, contentMaxLength: 500 }),
];
const service = reason('BAD_SERVICE', '服务与约定不符', '挂机、代打、迟到或提前结束');
const content = reason('BAD_CONTENT', '发布违规内容', '低俗、虚假或侵权的图文与视频');

const scenes = new Map(
  Object.entries<ReportReason[]>({
    HOME: everywhere,
    CHAT: everywhere,
    ORDER: [service, ...everywhere],
    USER_DETAIL: everywhere,
    PROVIDER_DETAIL: [service, ...everywhere],
    POST: [content, ...everywhere],
    COMMENT: [content, ...everywhere],
  }),
);

export const reasonsFor = (scene: string): ReportReason[] => scenes.get(scene) ?? [];

/** Newest first. */
export const reportsIn = worldPart((world): { rows: Report[] } => ({ rows: seedReports(world) }));

/** Finds a user by any of the ids that the app uses. */
export function reportTarget(world: World, text: string): Account {
  const accounts = accountsIn(world);
  return (
    accounts.withUsername(text) ??
    accounts.find(text) ??
    accounts.withImUserId(text) ??
    refuse('未找到该用户')
  );
}

export const targetRow = (world: World, account: Account) => ({
  userId: account.id,
  publicUserId: account.username,
  username: account.username,
  nickname: account.nickname,
  avatarUrl: account.avatar,
  kind: providerOf(world, account) ? 'provider' : 'user',
});

export function fileReport(
  world: World,
  reporter: Account,
  form: { target: string; scene: string; reasonCode: string; content: string; evidence: string[] },
): Report {
  const target = reportTarget(world, form.target);
  if (target === reporter) refuse('不能举报自己');
  const known = reasonsFor(form.scene).find(({ reasonCode }) => reasonCode === form.reasonCode);
  if (!known) refuse('举报类型不存在');
  const evidenceUrls = form.evidence.map(
    (ossId) => addressOfPicture(world, ossId) ?? refuse('截图不存在，请重新上传'),
  );
  if (!evidenceUrls.length) refuse('请上传举报截图');
  if (known.contentRequired && !form.content) refuse('请填写举报描述');
  const report: Report = {
    id: world.newId(),
    reporter,
    target,
    reason: known,
    content: form.content,
    evidenceUrls,
    status: 'PENDING',
    resultAction: '',
    publicReply: '',
    banDurationCode: '',
    handledAt: undefined,
    createdAt: world.now(),
  };
  reportsIn(world).rows.unshift(report);
  return report;
}

export type Decision = Pick<Report, 'status' | 'resultAction' | 'publicReply' | 'banDurationCode'>;

/** Decides a report and notifies the reporter. */
export function decide(world: World, report: Report, decision: Decision) {
  Object.assign(report, decision, { handledAt: world.now() });
  sendNotice(world, report.reporter, {
    domain: 'REPORT',
    title: '举报有新进展',
    content: decision.publicReply || '平台已处理你的举报，点击查看结果',
    targetType: 'REPORT_DETAIL',
    targetId: report.id,
  });
}

export const reportRow = ({ target, reason: { reasonName, description }, ...report }: Report) => ({
  id: report.id,
  targetUsername: target.username,
  targetNickname: target.nickname,
  reasonName,
  reasonDescription: description,
  content: report.content,
  evidenceUrls: report.evidenceUrls,
  status: report.status,
  resultAction: report.resultAction,
  publicReply: report.publicReply,
  banDurationCode: report.banDurationCode,
  handleTime: report.handledAt && timeText(report.handledAt),
  createTime: timeText(report.createdAt),
});

const hour = 3_600_000;

const seeds: (Decision & { content: string })[] = [
  {
    status: 'PENDING',
    resultAction: '',
    publicReply: '',
    banDurationCode: '',
    content: '让我加其他软件付款，说能便宜一半。',
  },
  {
    status: 'APPROVED',
    resultAction: 'BAN',
    publicReply: '经核实，对方多次引导私下交易，感谢你的举报。',
    banDurationCode: '30d',
    content: '',
  },
  {
    status: 'APPROVED',
    resultAction: 'WARN',
    publicReply: '已对对方发出警告。',
    banDurationCode: '',
    content: '开局就骂人。',
  },
  {
    status: 'REJECTED',
    resultAction: '',
    publicReply: '截图无法证明违规，如有更多证据请重新提交。',
    banDurationCode: '',
    content: '感觉是冒充的。',
  },
  { status: 'CLOSED', resultAction: '', publicReply: '', banDurationCode: '', content: '已经和解了。' },
];

const seedReports = (world: World): Report[] => {
  const reporter = accountsIn(world).withPhone(demoPhones.buyer)!;
  return seeds.map(({ content, ...decision }, index) => ({
    id: seedId('report', 100 - index),
    reporter,
    target: accountsIn(world).crowd[900 + index]!,
    reason: everywhere[index % everywhere.length]!,
    content,
    evidenceUrls: [world.picture('pictures/match-history.webp')],
    ...decision,
    createdAt: world.now() - (index * 31 + 3) * hour,
    handledAt: decision.status === 'PENDING' ? undefined : world.now() - (index * 31 + 1) * hour,
  }));
};
