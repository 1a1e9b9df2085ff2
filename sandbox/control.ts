import { type Account, accountsIn } from './accounts';
import { faultsIn } from './faults';
import { sessionsIn } from './sessions';
import type { World } from './world';

const hosts = ['localhost', '127.0.0.1'] as const;
type Host = (typeof hosts)[number];

/** Controls for tests and demos. The README lists all of them with their options. */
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

  /** Slows down both hosts by default, because the app may have switched to the other one. */
  slowOrigin(world: World, { host, ms }: { host?: Host; ms: number }) {
    for (const name of host ? [host] : hosts) faultsIn(world).delay(name, ms);
  },

  startOrigin(world: World, { host }: { host?: Host } = {}) {
    for (const name of host ? [host] : hosts) faultsIn(world).delay(name, 0);
  },

  dropConnections(world: World) {
    for (const socket of faultsIn(world).connections) socket.destroy();
  },

  moveClock(world: World, { ms }: { ms: number }) {
    world.moveClock(ms);
  },
};

/** Returns the account with this phone number, or throws. */
export function accountWith(world: World, phone: string): Account {
  const account = accountsIn(world).withPhone(phone);
  if (!account) throw new Error(`Nobody has the phone number ${phone}`);
  return account;
}
