import { type Sandbox, serveSandbox } from './server';
import { builtWebsite } from './website';

/**
 * Starts a sandbox on a free port, optionally with the built app. Password logins need no captcha, unless
 * `control.loginOptions` enables it.
 */
export async function startSandbox({ withApp = false } = {}): Promise<Sandbox> {
  const sandbox = await serveSandbox(0, withApp ? builtWebsite : undefined);
  sandbox.control.loginOptions({ captchaEnabled: false });
  return sandbox;
}

/** Returns random whole numbers below `sides`. The seed makes failures reproducible. */
export function seededRandom(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % sides;
  };
}
