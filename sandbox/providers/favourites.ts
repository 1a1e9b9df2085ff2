import { accountsIn, demoPhones } from '../accounts';
import { worldPart } from '../world';

/** The favourite providers of each account by id, latest first. */
export const favouritesIn = worldPart((world): Map<string, string[]> => {
  const idOf = (phone: string) => accountsIn(world).withPhone(phone)!.id;
  // The last one is no longer a provider.
  const others = ['苏晚', '鹿鸣', '思语'].map((name) => accountsIn(world).named(name).id);
  return new Map([[idOf(demoPhones.buyer), [idOf(demoPhones.secondProvider), ...others]]]);
});
