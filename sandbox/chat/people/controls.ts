import type { Account } from '../../accounts';
import { accountWith } from '../../control';
import type { World } from '../../world';
import { pretendPresence } from './presence';
import { tellOfProfile } from './profiles';

export const peopleControls = {
  /** For people without a client. Those with one are online. */
  setPresence(world: World, { phone, devices = [] }: { phone: string; devices?: string[] }) {
    pretendPresence(world, accountWith(world, phone), devices);
  },

  changeProfile(world: World, { phone, ...changes }: { phone: string } & Partial<Looks>) {
    const account = accountWith(world, phone);
    Object.assign(account, changes);
    tellOfProfile(world, account);
  },
};

type Looks = Pick<Account, 'nickname' | 'avatar' | 'bio'>;
