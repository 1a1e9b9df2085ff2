import { type Account, accountsIn } from '../accounts';
import { sendNotice } from '../notices/notices';
import { seedId } from '../seed_ids';
import { timeText, type World, worldPart } from '../world';

/** A penalty for breaking the rules. The public board shows it with a masked name. */
export interface Penalty {
  readonly id: string;
  readonly account: Account;
  scope: 'ACCOUNT' | 'COMMUNITY';
  reason: string;
  /** Only for community penalties. */
  bans: { banPost?: '1'; banLike?: '1'; banComment?: '1' };
  /** "forever", or a number of days such as "7d". */
  duration: string;
  readonly startedAt: number;
}

type Sentence = Pick<Penalty, 'scope' | 'reason' | 'duration' | 'bans'>;

const day = 86_400_000;

/** Newest first. */
export const penaltiesIn = worldPart((world): { rows: Penalty[] } => ({ rows: seedPenalties(world) }));

/** Adds a penalty to the board and notifies the user. */
export function penalise(world: World, account: Account, sentence: Sentence): Penalty {
  const penalty = { ...sentence, id: world.newId(), account, startedAt: world.now() };
  penaltiesIn(world).rows.unshift(penalty);
  const end = endOf(penalty);
  sendNotice(world, account, {
    domain: 'REPORT',
    title: sentence.scope === 'ACCOUNT' ? '账号已被封禁' : '社区功能已被限制',
    content: `原因：${sentence.reason}`,
    targetType: 'BAN_DETAIL',
    targetId: penalty.id,
    targetExtra: {
      scope: sentence.scope,
      reason: sentence.reason,
      ...sentence.bans,
      duration: sentence.duration,
      startTime: timeText(penalty.startedAt),
      expireTime: end && Math.floor(end / 1000),
    },
  });
  return penalty;
}

export function penaltyRow(world: World, penalty: Penalty) {
  const { id, account, scope, reason, duration, startedAt } = penalty;
  const end = endOf(penalty);
  return {
    id,
    maskedUsername: `${account.username.slice(0, 2)}****${account.username.slice(-2)}`,
    maskedNickname: `${[...account.nickname][0]}**`,
    reasonLabel: scope === 'COMMUNITY' ? `社区功能限制：${restrictions(penalty)}` : reason,
    reasonDetail: reason,
    scope,
    banDurationCode: duration,
    displayStatus: end && end < world.now() ? 'EXPIRED' : 'ACTIVE',
    banStartTime: timeText(startedAt),
    banExpireTime: end && timeText(end),
  };
}

/** Returns null for a permanent penalty. */
export const endOf = ({ duration, startedAt }: Penalty): number | null =>
  duration === 'forever' ? null : startedAt + Number.parseInt(duration, 10) * day;

const restrictions = ({ bans }: Penalty) =>
  [bans.banPost && '发布动态', bans.banLike && '点赞', bans.banComment && '评论'].filter(Boolean).join('、');

const sentences: Sentence[] = [
  { scope: 'ACCOUNT', reason: '引导私下交易', duration: 'forever', bans: {} },
  { scope: 'COMMUNITY', reason: '发布低俗内容', duration: '7d', bans: { banPost: '1', banComment: '1' } },
  { scope: 'ACCOUNT', reason: '使用外挂代练', duration: '30d', bans: {} },
  { scope: 'COMMUNITY', reason: '恶意刷屏', duration: '3d', bans: { banComment: '1' } },
  { scope: 'ACCOUNT', reason: '冒充平台客服', duration: 'forever', bans: {} },
  {
    scope: 'COMMUNITY',
    reason: '辱骂其他用户',
    duration: '15d',
    bans: { banPost: '1', banLike: '1', banComment: '1' },
  },
];

const seedPenalties = (world: World): Penalty[] =>
  accountsIn(world)
    .crowd.slice(900, 924)
    .map((account, index) => ({
      ...sentences[index % sentences.length]!,
      id: seedId('penalty', 100 - index),
      account,
      startedAt: world.now() - (index * 0.7 + 0.1) * day,
    }));
