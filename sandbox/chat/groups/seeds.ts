import { type Account, accountsIn } from '../../accounts';
import { gamesIn } from '../../games/games';
import type { World } from '../../world';
import { admission, type ChatGroup, type GroupSeed, type Role, roles } from './group';
import type { Groups } from './groups';

const topics = [
  ['开黑集合', '每晚八点发车，缺人就喊一声。'],
  ['萌新互助', '不懂就问，这里没有笨问题。'],
  ['高分车队', '只打排位，进群请先看群公告。'],
] as const;

/** The public groups of the games, and those of the demo accounts. */
export function seedGroups(world: World, groups: Groups) {
  const { crowd } = accountsIn(world);
  const named = (name: string) => accountsIn(world).named(name);
  const buyer = named('阿豪');
  const found = (
    { cover, ...seed }: Omit<GroupSeed, 'groupId' | 'groupType'> & { cover: string },
    owner: Account,
    members: Account[],
  ): ChatGroup => {
    const group = groups.open({
      ...seed,
      groupType: 'Community',
      faceUrl: world.picture(`covers/${cover}.webp`),
    });
    group.add(owner, roles.owner);
    for (const member of members) group.add(member);
    return group;
  };
  const enter = (group: ChatGroup, account: Account, role: Role = roles.member) => group.add(account, role);

  seedPublicGroups(world, groups, crowd);

  const owned = found(
    { groupNo: '10086', name: '周末开黑小队', cover: 'campfire', notice: '周六晚八点，老地方集合。' },
    buyer,
    ['南枝', '阿野', '小满', '橙子', '可乐'].map(named),
  );
  owned.setRole(named('小满'), roles.admin);
  owned.introduction = '从排位打到天亮的一群人';

  const large = found(
    { groupNo: '66888', name: '南枝的小院', cover: 'village', approveOption: admission.approval },
    named('南枝'),
    crowd.slice(0, 497),
  );
  enter(large, named('阿野'), roles.admin);
  enter(large, buyer);

  const led = found(
    { groupNo: '20260', name: '零号特战复盘会', cover: 'rooftop', approveOption: admission.approval },
    named('阿野'),
    [...['老周', '墨白', '唐棠'].map(named), ...crowd.slice(600, 660)],
  );
  enter(led, buyer, roles.admin);

  const quiet = found({ groupNo: '31415', name: '雪原跳点研究所', cover: 'aurora' }, named('林小夏'), [
    ...['青芜', '可乐'].map(named),
    ...crowd.slice(700, 730),
  ]);
  enter(quiet, buyer);
  quiet.mute(buyer, 7 * 86_400);

  const closed = found(
    { groupNo: '77777', name: '阿野教学内部群', cover: 'planets', addOption: admission.closed },
    named('阿野'),
    ['南枝', '老周'].map(named),
  );
  enter(closed, buyer);
}

/** Several per game. The first is open to everyone, and the second one of the first game is full. */
function seedPublicGroups(world: World, groups: Groups, crowd: Account[]) {
  const covers = [
    'dawn',
    'island',
    'balloons',
    'lake',
    'autumn',
    'river',
    'reef',
    'candy',
    'sunset',
    'dunes',
  ];
  for (const [row, game] of gamesIn(world).entries()) {
    for (const [column, [topic, introduction]] of topics.entries()) {
      const index = row * topics.length + column;
      const isFull = index === 1;
      const group = groups.open({
        groupNo: String(80_001 + index),
        groupType: 'Community',
        name: `${game.gameName}${topic}`,
        introduction,
        gameId: game.id,
        faceUrl: column ? world.picture(`covers/${covers[index % covers.length]}.webp`) : game.iconUrl,
        addOption: column === 0 ? admission.free : admission.approval,
      });
      const first = (index * 53) % 1400;
      const size = isFull ? 500 : 12 + ((index * 37) % 180);
      for (const [place, member] of crowd.slice(first, first + size).entries()) {
        group.add(member, place === 0 ? roles.owner : roles.member);
      }
    }
  }
}
