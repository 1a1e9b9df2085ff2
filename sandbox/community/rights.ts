import type { Account } from '../accounts';
import { endOf, penaltiesIn } from '../reports/penalties';
import { refuse } from '../routes';
import { timeText, type World } from '../world';
import { youthModeIn } from '../youth_mode/youth_mode';

const acts = {
  POST: { ban: 'banPost', label: '发布动态' },
  LIKE: { ban: 'banLike', label: '点赞' },
  COMMENT: { ban: 'banComment', label: '评论' },
} as const;
type Act = keyof typeof acts;

/** Returns what the user is banned from doing in the community. */
export function restrictionsOf(world: World, account: Account) {
  const penalties = penaltiesIn(world).rows.filter(
    (penalty) =>
      penalty.account === account &&
      penalty.scope === 'COMMUNITY' &&
      (endOf(penalty) ?? Number.POSITIVE_INFINITY) > world.now(),
  );
  return penalties.flatMap((penalty) =>
    Object.entries(acts)
      .filter(([, { ban }]) => penalty.bans[ban])
      .map(([code, { label }]) => {
        const end = endOf(penalty);
        return { code, label, reason: penalty.reason, expireTime: end && timeText(end) };
      }),
  );
}

export const isInYouthMode = (world: World, account: Account) => youthModeIn(world).guardOf(account).enabled;

export function requireRight(world: World, account: Account, act: Act) {
  const { label } = acts[act];
  if (act !== 'LIKE' && isInYouthMode(world, account)) refuse(`青少年模式下暂不支持${label}`);
  const restriction = restrictionsOf(world, account).find(({ code }) => code === act);
  if (restriction) refuse(`你已被限制${label}：${restriction.reason}`);
}
