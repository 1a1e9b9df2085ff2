import { accountsIn } from '../../accounts';
import type { World } from '../../world';
import { type ApplicationRequest, type GroupApplication, newApplication } from './applications';
import { groupsIn } from './groups';

/** The initial applications for the buyer: an invitation of each kind, and two requests to join their group. */
export function seedApplications(world: World): GroupApplication[] {
  const named = (name: string) => accountsIn(world).named(name);
  const numbered = (groupNo: string) => groupsIn(world).withNumber(groupNo)!;
  const star = numbered('80003');
  const [own, led] = [numbered('10086'), numbered('20260')];
  const requests: ApplicationRequest[] = [
    { group: led, type: 2, subject: named('可乐'), inviter: named('唐棠'), requestMsg: '可乐' },
    { group: star, type: 1, subject: named('阿豪'), inviter: star.owner, requestMsg: '' },
    { group: own, type: 0, subject: named('嘟嘟'), requestMsg: '' },
    { group: own, type: 0, subject: named('铁柱'), requestMsg: '晚上一起打排位吗' },
  ];
  const ageOf = (index: number) => (requests.length - index) * 2600;
  return requests.map((request, index) =>
    newApplication(request, Math.floor(world.now() / 1000) - ageOf(index)),
  );
}
