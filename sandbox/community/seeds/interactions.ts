import { accountsIn } from '../../accounts';
import { seedId } from '../../seed_ids';
import type { World } from '../../world';
import type { Interaction } from '../interactions';
import { momentsIn } from '../moments';
import { commentTexts } from './texts';

const COUNT = 46;
const UNREAD = 5;
const minute = 60_000;

/** The buyer's notices: more than one page. The third is about a deleted post. */
export function seedInteractions(world: World): Interaction[] {
  const people = accountsIn(world);
  const receiver = people.named('阿豪');
  const own = momentsIn(world).filter(({ author }) => author === receiver);
  const friends = ['南枝', '小满', '橙子', '阿野', '可乐', '唐棠'].map((name) => people.named(name));
  return Array.from({ length: COUNT }, (_, index) => {
    const kind = index % 3 === 1 ? 'COMMENT' : 'LIKE';
    return {
      id: seedId('interaction', COUNT - index),
      receiver,
      from: index < 12 ? friends[index % friends.length]! : people.crowd[index * 31]!,
      kind,
      momentId: index === 2 ? seedId('moment', 999_999) : own[index % own.length]!.id,
      text: kind === 'COMMENT' ? commentTexts[index % commentTexts.length]! : '',
      createdAt: world.now() - (index * index * 9 + 6) * minute,
      read: index >= UNREAD,
    };
  });
}
