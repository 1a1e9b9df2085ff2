import { createHash } from 'node:crypto';
import { type Account, accountsIn, demoPhones } from '../accounts';
import { type World, worldPart } from '../world';

const day = 24 * 3600_000;

/** A user who registered through an invitation. */
export interface Referral {
  invitee: Account;
  referrer: Account;
  at: number;
}

/** An invitee's order from before the sandbox started, which earned the referrer a reward. */
export interface PastReward {
  referral: Referral;
  cents: number;
  at: number;
}

export const referralsIn = worldPart((world) => {
  const { crowd } = accountsIn(world);
  const withPhone = (phone: string) => accountsIn(world).withPhone(phone)!;
  const [buyer, provider, second] = [demoPhones.buyer, demoPhones.provider, demoPhones.secondProvider].map(
    withPhone,
  );
  const now = world.now();
  const invite = (referrer: Account, invitee: Account, index: number): Referral => ({
    invitee,
    referrer,
    at: now - index * 2.5 * day - day / 3,
  });
  const rows = [
    ...crowd.slice(100, 128).map((invitee, index) => invite(provider!, invitee, index)),
    ...crowd.slice(200, 203).map((invitee, index) => invite(buyer!, invitee, index * 9)),
    invite(second!, buyer!, 40),
  ];
  return { rows };
});

/** The provider's rewards so far. Some invitees have no orders. */
export const pastRewards = (world: World): PastReward[] =>
  referralsIn(world)
    .rows.filter(({ referrer }) => referrer.phone === demoPhones.provider)
    .flatMap((referral, index) =>
      Array.from({ length: index % 4 }, (_, order) => ({
        referral,
        cents: 150 + ((index * 7 + order * 3) % 9) * 45,
        at: referral.at + (order + 1) * 0.2 * day,
      })),
    );

export const referrerOf = (world: World, invitee: Account | undefined): Account | undefined =>
  referralsIn(world).rows.find((referral) => referral.invitee === invitee)?.referrer;

/** The wallet entry for a referral reward. */
export const rewardLine = (orderNo: string, invitee: Account) =>
  ({
    type: 'provider_order_reward',
    bizId: orderNo,
    counterpart: { role: '好友', account: invitee },
  }) as const;

/** Returns a stable code of six characters. */
export const inviteCodeOf = ({ id }: Account): string =>
  createHash('sha256').update(`invite ${id}`).digest('hex').slice(0, 6).toUpperCase();
