import { type Account, accountsIn } from '../accounts';
import type { World } from '../world';
import type { Relations } from './relations';

/** Most followers are generated users: 2,000 for one provider, none for the newcomer. */
export function seedRelations(world: World, relations: Relations) {
  const { crowd } = accountsIn(world);
  const named = (name: string) => accountsIn(world).named(name);
  const [buyer, provider, secondProvider] = [named('阿豪'), named('南枝'), named('阿野')];
  const befriend = (one: Account, other: Account) => {
    relations.follow(one, other);
    relations.follow(other, one);
  };

  for (const fan of crowd) relations.follow(fan, provider);
  for (const friend of crowd.slice(0, 120)) befriend(secondProvider, friend);
  for (const fan of crowd.slice(40, 64)) relations.follow(fan, buyer);
  for (const name of ['墨白', '林小夏', '老周', 'Tavrel小助手']) relations.follow(buyer, named(name));
  for (const name of ['嘟嘟', '铁柱', '妮娜']) relations.follow(named(name), buyer);
  for (const name of ['唐棠', '可乐', '橙子', '小满', '阿野', '南枝']) befriend(buyer, named(name));
  befriend(provider, secondProvider);

  relations.setCloseFriend(buyer, named('小满'), true);
  relations.setRemark(buyer, secondProvider, '阿野教练');
  relations.setBlocked(buyer, named('大海'), true);
}
