import { type Account, accountsIn, demoPhones } from '../accounts';
import people from '../providers/people.json' with { type: 'json' };
import { type World, worldPart } from '../world';
import { topVipLevel, vipLevels } from './vip_levels';

const day = 24 * 3600_000;

interface Membership {
  /** Kept after the membership has expired. 0 for users who never had one. */
  level: number;
  expiresAt: number;
  /** The end of a first month that was paid for with beans on an iPhone. */
  trialEndsAt?: number;
}

const membershipsIn = worldPart((world) => {
  const now = world.now();
  const known = new Map<string, Membership>();
  const { crowd, all } = { crowd: accountsIn(world).crowd, all: accountsIn(world).all() };
  for (const [index, account] of crowd.entries()) {
    known.set(account.id, {
      level: index % (topVipLevel + 1),
      expiresAt: now + ((index % 9) - 1) * 40 * day,
    });
  }
  for (const { name, games, offers } of people) {
    const directions = offers === 'both' ? 2 : 1;
    const level = vipLevels.findIndex(
      ({ maxGames, maxServicesPerGame }, index) =>
        index > 0 && maxGames >= games.length && maxServicesPerGame >= directions,
    );
    const account = accountsIn(world).named(name);
    known.set(account.id, { level, expiresAt: now + 270 * day });
  }
  const withPhone = (phone: string) => all.find((account) => account.phone === phone)!.id;
  known.set(withPhone(demoPhones.provider), { level: 4, expiresAt: now + 274 * day });
  known.set(withPhone(demoPhones.orderService), { level: topVipLevel, expiresAt: now + 30 * day });
  known.set(withPhone(demoPhones.hr), { level: 3, expiresAt: now - 12 * day });
  return known;
});

export function membershipOf(world: World, { id }: Account): Membership {
  const known = membershipsIn(world);
  const membership = known.get(id) ?? { level: 0, expiresAt: 0 };
  known.set(id, membership);
  return membership;
}

/** The current level, 0 without an active membership. */
export function vipLevelOf(world: World, account: Account): number {
  const { level, expiresAt } = membershipOf(world, account);
  return expiresAt > world.now() ? level : 0;
}

/** Sets a user's level. 0 ends the membership. */
export function setVipLevel(world: World, account: Account, level: number) {
  const membership = membershipOf(world, account);
  if (level) membership.level = level;
  membership.expiresAt = level ? Math.max(membership.expiresAt, world.now() + 30 * day) : world.now();
}
