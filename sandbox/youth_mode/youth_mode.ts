/*
 * Decides whether an account in youth mode is locked, and manages the guardian password that can
 * lift the lock. Each public method first fetches the account's guard through `guardOf`, which
 * applies a new day or a due reset, so no timer is needed. `disable` and `unlock` both go through
 * `proveGuardian`, which counts wrong guesses. The lock reason is worked out from the clock, the
 * rules and the guard each time and is never stored.
 */
import { type Account, hashSecret, matchesSecret } from '../accounts';
import { refuse } from '../routes';
import { dayText, timeText, type World, worldPart } from '../world';

const minute = 60_000;
const unlockLength = 30 * minute;
const guessLimit = 5;
const guessPause = 30 * minute;

export interface YouthRules {
  dailyMinutes: number;
  /** "HH:mm" in China's time zone. There is no curfew if start and end are equal. */
  curfewStart: string;
  curfewEnd: string;
  resetCooldownHours: number;
  /** The app may offer youth mode once a day. */
  promptEnabled: boolean;
}

/** The youth mode state of an account. Times are in milliseconds, 0 for none. */
interface Guard {
  enabled: boolean;
  /** Switched on because the user is a minor. */
  forced: boolean;
  passwordHash: string;
  usedSeconds: number;
  usedOn: string;
  unlockUntil: number;
  resetAt: number;
  wrongGuesses: number;
  lockedUntil: number;
}

class YouthMode {
  readonly rules: YouthRules = {
    dailyMinutes: 40,
    curfewStart: '22:00',
    curfewEnd: '06:00',
    resetCooldownHours: 24,
    promptEnabled: false,
  };
  private readonly guards = new Map<string, Guard>();

  constructor(private readonly world: World) {}

  /** Returns the current state of an account, after applying expired times. */
  guardOf({ id }: Account): Guard {
    const now = this.world.now();
    const today = dayText(now);
    const guard = this.guards.get(id) ?? newGuard();
    this.guards.set(id, guard);
    // The first access on a new day in China clears the used time.
    if (guard.usedOn !== today) Object.assign(guard, { usedOn: today, usedSeconds: 0 });
    // 0 means that no reset was requested, so it has to be ruled out before comparing.
    if (guard.resetAt && guard.resetAt <= now) {
      // The password is dropped, but a minor's account stays in youth mode. `enable` then accepts
      // a new password.
      Object.assign(guard, { resetAt: 0, passwordHash: '', enabled: guard.forced });
    }
    return guard;
  }

  /**
   * `unlockUntil` and `passwordLockedUntil` are not cleared when they pass, so they can lie in the
   * past.
   */
  statusOf(account: Account) {
    const guard = this.guardOf(account);
    return {
      enabled: guard.enabled,
      forced: guard.forced,
      passwordSet: guard.passwordHash !== '',
      ...this.rules,
      usedSeconds: guard.usedSeconds,
      remainingSeconds: this.remainingSeconds(guard),
      lockReason: this.lockReason(guard),
      unlockUntil: isoTime(guard.unlockUntil),
      resetEffectiveTime: isoTime(guard.resetAt),
      passwordLockedUntil: isoTime(guard.lockedUntil),
    };
  }

  countUsage(account: Account, seconds: number) {
    const guard = this.guardOf(account);
    // Locked time does not count. One report adds between 0 and 90 seconds: 300 counts as 90, and
    // -5 as 0.
    if (guard.enabled && !this.lockReason(guard)) guard.usedSeconds += Math.min(Math.max(seconds, 0), 90);
  }

  enable(account: Account, password: string) {
    const guard = this.guardOf(account);
    // An existing password has to go first, through `disable` or a reset.
    if (guard.passwordHash) refuse('监护密码已设置');
    Object.assign(guard, { enabled: true, passwordHash: hashSecret(password) });
  }

  disable(account: Account, password: string) {
    const guard = this.guardOf(account);
    // Checked before the password, so the attempt does not count as a guess.
    if (guard.forced) refuse('未成年人账号不能关闭青少年模式');
    this.proveGuardian(guard, password);
    Object.assign(guard, { enabled: false, passwordHash: '', unlockUntil: 0 });
  }

  unlock(account: Account, password: string) {
    const guard = this.guardOf(account);
    this.proveGuardian(guard, password);
    guard.unlockUntil = this.world.now() + unlockLength;
  }

  requestReset(account: Account) {
    const guard = this.guardOf(account);
    if (!guard.passwordHash) refuse('尚未设置监护密码');
    // Asking again starts the wait anew.
    guard.resetAt = this.world.now() + this.rules.resetCooldownHours * 60 * minute;
  }

  /** Checks the guardian password. A correct one also cancels a requested reset. */
  private proveGuardian(guard: Guard, password: string) {
    const now = this.world.now();
    // During the pause even the correct password is refused.
    if (guard.lockedUntil > now) refuse('尝试次数过多，请稍后再试');
    if (matchesSecret(password, guard.passwordHash)) {
      Object.assign(guard, { resetAt: 0, wrongGuesses: 0, lockedUntil: 0 });
      return;
    }
    guard.wrongGuesses += 1;
    // The fifth wrong guess starts the pause and sets the count back to 0, so there are five new
    // guesses afterwards. Wrong guesses add up across days until a correct one clears them.
    if (guard.wrongGuesses >= guessLimit) {
      Object.assign(guard, { wrongGuesses: 0, lockedUntil: now + guessPause });
    }
    refuse('监护密码错误');
  }

  private lockReason(guard: Guard): 'CURFEW' | 'DAILY_LIMIT' | null {
    // An unlock lifts both the curfew and the daily limit.
    if (!guard.enabled || guard.unlockUntil > this.world.now()) return null;
    if (this.isCurfew()) return 'CURFEW';
    return this.remainingSeconds(guard) > 0 ? null : 'DAILY_LIMIT';
  }

  private remainingSeconds(guard: Guard): number {
    const unlocked = Math.ceil((guard.unlockUntil - this.world.now()) / 1000);
    // During an unlock, the longer of the two times counts. With 100 seconds left of the day and
    // 10 minutes left of the unlock, the result is 600. A past unlock gives a negative number,
    // which 0 outweighs.
    return Math.max(0, this.rules.dailyMinutes * 60 - guard.usedSeconds, unlocked);
  }

  private isCurfew(): boolean {
    const { curfewStart: start, curfewEnd: end } = this.rules;
    const time = timeText(this.world.now()).slice(11, 16);
    // Times in the form "HH:mm" sort correctly as text. From 22:00 to 06:00 the start is the later
    // one, so 23:30 and 05:59 fall within the curfew, and 06:00 does not. Equal times take the
    // first branch, which nothing satisfies.
    return start <= end ? start <= time && time < end : time >= start || time < end;
  }
}

const newGuard = (): Guard => ({
  enabled: false,
  forced: false,
  passwordHash: '',
  usedSeconds: 0,
  usedOn: '',
  unlockUntil: 0,
  resetAt: 0,
  wrongGuesses: 0,
  lockedUntil: 0,
});

const isoTime = (ms: number) => (ms ? new Date(ms).toISOString() : null);

export const youthModeIn = worldPart((world) => new YouthMode(world));
