import { type Sandbox, serveSandbox } from './server';
import { builtWebsite } from './website';

/**
 * A sandbox of its own on a free port, with the built app if a browser is to walk through it. Signing in
 * with a password takes no picture code here; `control.loginOptions` brings it back.
 */
export async function startSandbox({ withApp = false } = {}): Promise<Sandbox> {
  const sandbox = await serveSandbox(0, withApp ? builtWebsite : undefined);
  sandbox.control.loginOptions({ captchaEnabled: false });
  return sandbox;
}
