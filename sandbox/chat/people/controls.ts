import { accountWith } from '../../control';
import type { World } from '../../world';
import { pretendPresence } from './presence';

export const peopleControls = {
  /** For somebody without a browser; whoever has one is online. */
  setPresence(world: World, { phone, devices = [] }: { phone: string; devices?: string[] }) {
    pretendPresence(world, accountWith(world, phone), devices);
  },
};
