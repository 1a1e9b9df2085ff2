import { type Account, matchesSecret } from '../accounts';
import { type Call, refuse } from '../routes';
import { worldPart } from '../world';

const guessLimit = 3;
const pause = 30 * 60_000;

interface Guesses {
  /** The password they were made at; a new one starts anew. */
  hash: string;
  wrong: number;
  lockedUntil: number;
}

const guessesIn = worldPart(() => new Map<string, Guesses>());

/** Refuses a call whose `fundPassword` is not the caller's. To be asked before anything is changed. */
export function checkFundPassword({ world, me, text }: Pick<Call, 'world' | 'me' | 'text'>) {
  const { fundPasswordHash: hash }: Account = me;
  if (!hash) refuse('请先设置资金密码');
  const known = guessesIn(world).get(me.id);
  const guesses = known?.hash === hash ? known : { hash, wrong: 0, lockedUntil: 0 };
  if (guesses.lockedUntil > world.now()) refuse('资金密码错误次数过多，请 30 分钟后再试');
  if (matchesSecret(text('fundPassword'), hash)) {
    guessesIn(world).delete(me.id);
    return;
  }
  const wrong = guesses.wrong + 1;
  const isLocked = wrong >= guessLimit;
  guessesIn(world).set(me.id, {
    hash,
    wrong: isLocked ? 0 : wrong,
    lockedUntil: isLocked ? world.now() + pause : 0,
  });
  refuse(
    isLocked ? '资金密码错误次数过多，请 30 分钟后再试' : `资金密码错误，还可以试 ${guessLimit - wrong} 次`,
  );
}
