/*
 * Exposes youth mode to the app and to the sandbox's controls. The app's routes check the form of
 * the input, leave the rules to `YouthMode` and answer with the resulting status, so the app needs
 * no second request. The controls change the rules or an account's guard directly, without a
 * guardian password.
 */
import { codesIn } from '../auth/codes';
import { accountWith } from '../control';
import { type Routes, refuse } from '../routes';
import { proofOfBoundPhone, sendToBoundPhone } from '../security/routes';
import type { World } from '../world';
import { type YouthRules, youthModeIn } from './youth_mode';

export const youthModeRoutes: Routes = {
  'GET /app/minor/status': ({ world, me }) => youthModeIn(world).statusOf(me),

  'POST /app/minor/heartbeat': ({ world, me, int }) => {
    youthModeIn(world).countUsage(me, int('seconds'));
    return youthModeIn(world).statusOf(me);
  },

  'POST /app/minor/enable': ({ world, me, text }) => {
    if (!/^\d{4}$/.test(text('password'))) refuse('监护密码必须为 4 位数字');
    if (text('confirmPassword') !== text('password')) refuse('两次输入的监护密码不一致');
    youthModeIn(world).enable(me, text('password'));
    return youthModeIn(world).statusOf(me);
  },

  'POST /app/minor/disable': ({ world, me, text }) => {
    youthModeIn(world).disable(me, text('password'));
    return youthModeIn(world).statusOf(me);
  },

  'POST /app/minor/unlock': ({ world, me, text }) => {
    youthModeIn(world).unlock(me, text('password'));
    return youthModeIn(world).statusOf(me);
  },

  'GET /app/minor/reset/smsCode': (call) => sendToBoundPhone(call, 'guardian'),

  'POST /app/minor/reset/request': (call) => {
    const { world, me } = call;
    // Comes before the request, so that a refused code schedules no reset.
    codesIn(world).takeSms(proofOfBoundPhone(call, 'guardian'));
    youthModeIn(world).requestReset(me);
    return youthModeIn(world).statusOf(me);
  },
};

export const youthModeControls = {
  // Rules that are not given keep their values. The change applies to all accounts of this world.
  youthRules(world: World, rules: Partial<YouthRules>) {
    Object.assign(youthModeIn(world).rules, rules);
  },

  youthAccount(world: World, options: { phone: string; forced?: boolean; secondsLeft?: number }) {
    const youthMode = youthModeIn(world);
    const guard = youthMode.guardOf(accountWith(world, options.phone));
    // Compared with undefined, because false is a valid choice: it switches youth mode off as
    // well.
    if (options.forced !== undefined)
      Object.assign(guard, { forced: options.forced, enabled: options.forced });
    if (options.secondsLeft !== undefined) {
      // The time left is not stored, so the used time is set to match. With 40 minutes a day and
      // 60 seconds left, that is 2,340 used seconds. `guardOf` has already started today's count,
      // so the value is not reset later the same day.
      guard.usedSeconds = youthMode.rules.dailyMinutes * 60 - options.secondsLeft;
    }
  },
};
