import { type Account, matchesSecret } from '../accounts';
import { type Call, refuse } from '../routes';
import { worldPart } from '../world';

const guessLimit = 3;
const lockMs = 30 * 60_000;

interface Guesses {
  /** The password that the guesses were for. A new password resets them. */
  hash: string;
  wrong: number;
  lockedUntil: number;
}

const guessesIn = worldPart(() => new Map<string, Guesses>());

/** Checks the `fundPassword` of a call, or refuses. Call it before changing anything. */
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
    lockedUntil: isLocked ? world.now() + lockMs : 0,
  });
  refuse(
    isLocked ? '资金密码错误次数过多，请 30 分钟后再试' : `资金密码错误，还可以试 ${guessLimit - wrong} 次`,
  );
}
