import { accountsIn, demoPhones } from '../accounts';
import { worldPart } from '../world';

/** Who keeps whom: the account ids of providers, the latest first, by the account id of their admirer. */
export const favouritesIn = worldPart((world): Map<string, string[]> => {
  const idOf = (phone: string) => accountsIn(world).withPhone(phone)!.id;
  // The last one serves nobody any more.
  const others = ['苏晚', '鹿鸣', '思语'].map((name) => accountsIn(world).named(name).id);
  return new Map([[idOf(demoPhones.buyer), [idOf(demoPhones.secondProvider), ...others]]]);
});
