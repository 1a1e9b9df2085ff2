import type { UserStatus } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../../accounts';
import { type World, worldPart } from '../../world';
import { gatewayIn } from '../gateway';

/** Who wants to hear of whom, by the account that is watched. */
class Watches {
  private readonly byWatched = new Map<Account, Set<Account>>();

  add(watcher: Account, watched: Account) {
    const watchers = this.byWatched.get(watched) ?? new Set();
    this.byWatched.set(watched, watchers.add(watcher));
  }

  remove(watcher: Account, watched: Account) {
    this.byWatched.get(watched)?.delete(watcher);
  }

  of = (watched: Account): Account[] => [...(this.byWatched.get(watched) ?? [])];
}

export const statusWatchesIn = worldPart(() => new Watches());
export const profileWatchesIn = worldPart(() => new Watches());

/** People without a browser are there or away as it suits the story; the demo accounts only with one. */
const pretendedIn = worldPart((world) => {
  const accounts = accountsIn(world);
  const others = accounts.all().filter((account) => !accounts.demo.includes(account));
  const devices = ['iPhone', 'Android', 'Android', 'HarmonyOS', 'Windows'];
  return new Map<Account, string[]>(
    others.filter((_, index) => index % 5 < 3).map((account, index) => [account, [devices[index % 5]!]]),
  );
});

/** Those who want to be seen online by nobody. */
const hiddenIn = worldPart(() => new Set<Account>());

export function showPresence(world: World, account: Account, isShown: boolean) {
  const hidden = hiddenIn(world);
  if (isShown === !hidden.has(account)) return;
  if (isShown) hidden.delete(account);
  else hidden.add(account);
  presenceChanged(world, account);
}

export function statusOf(world: World, account: Account): UserStatus {
  const gateway = gatewayIn(world);
  const known = gateway.isOnline(account) ? gateway.devicesOf(account) : pretendedIn(world).get(account);
  const devices = hiddenIn(world).has(account) ? undefined : known;
  return { userId: account.imUserId, status: devices ? 1 : 2, devices: devices ?? [] };
}

export function presenceChanged(world: World, account: Account) {
  const told = [statusOf(world, account)];
  for (const watcher of statusWatchesIn(world).of(account)) {
    gatewayIn(world).tell(watcher, ['statusesChanged', told]);
  }
}

/** Lets somebody without a browser come or go; an empty list of devices is away. */
export function pretendPresence(world: World, account: Account, devices: string[]) {
  if (devices.length) pretendedIn(world).set(account, devices);
  else pretendedIn(world).delete(account);
  presenceChanged(world, account);
}
