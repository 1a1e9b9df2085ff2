import { type Account, accountsIn } from './accounts';
import { faultsIn } from './faults';
import { sessionsIn } from './sessions';
import type { World } from './world';

const hosts = ['localhost', '127.0.0.1'] as const;
type Host = (typeof hosts)[number];

/** What the world does to an app, on order. The README lists these with their options. */
export const baseControls = {
  expireTokens(world: World, { phone, refresh = false }: { phone?: string; refresh?: boolean } = {}) {
    sessionsIn(world).expire(phone ? accountWith(world, phone) : undefined, { refresh });
  },

  signInElsewhere(world: World, { phone }: { phone: string }) {
    sessionsIn(world).start(accountWith(world, phone));
  },

  refuse(
    world: World,
    refusal: { path: string; code?: number; msg?: string; status?: number; times?: number },
  ) {
    const { path, code = 500, msg = '', status = 200, times = 1 } = refusal;
    faultsIn(world).planRefusal({ path, code, msg, status, left: times });
  },

  stopOrigin(world: World, { host }: { host: Host }) {
    faultsIn(world).delay(host, Number.POSITIVE_INFINITY);
  },

  /** Without a host both are slow: on a busy machine the app may have moved to the other one. */
  slowOrigin(world: World, { host, ms }: { host?: Host; ms: number }) {
    for (const slow of host ? [host] : hosts) faultsIn(world).delay(slow, ms);
  },

  startOrigin(world: World, { host }: { host?: Host } = {}) {
    for (const stopped of host ? [host] : hosts) faultsIn(world).delay(stopped, 0);
  },

  dropConnections(world: World) {
    for (const socket of faultsIn(world).connections) socket.destroy();
  },

  moveClock(world: World, { ms }: { ms: number }) {
    world.moveClock(ms);
  },
};

/** The account behind a phone number, for controls that name somebody. */
export function accountWith(world: World, phone: string): Account {
  const account = accountsIn(world).withPhone(phone);
  if (!account) throw new Error(`Nobody has the phone number ${phone}`);
  return account;
}
