import { readFileSync } from 'node:fs';
import { type Game, gamesIn, type ServiceType } from '../games/games';
import { seedId } from '../seed_ids';
import { type World, worldPart } from '../world';

interface Badge {
  id: string;
  badgeCode: string;
  badgeName: string;
  groupType: 'IDENTITY' | 'SKILL' | 'OTHER';
  iconUrl: string;
  themeColor: string;
  userSummary: string;
  userDescription: string;
  obtainDescription: string;
  earnedMessage: string;
  acquisitionMode: 'AUTO' | 'MANUAL' | 'APPLY' | 'HYBRID';
  requiresServiceType: ServiceType | null;
  applicationEnabled: boolean;
  applicationSchema: unknown;
  evidenceMinCount: number;
  evidenceMaxCount: number;
  validityType: 'PERMANENT' | 'DAYS' | 'FIXED';
  validityDays: number | null;
  fixedExpireTime: number | null;
  sort: number;
}

type Picture = Pick<Badge, 'badgeCode' | 'badgeName' | 'groupType' | 'themeColor'> & { file: string };

const pictures: Picture[] = JSON.parse(
  readFileSync(new URL('../world/catalogue.json', import.meta.url), 'utf8'),
).badges;

type Rules = Partial<Badge> & Pick<Badge, 'userSummary' | 'obtainDescription' | 'acquisitionMode'>;

const rulesOf = (games: Game[], now: number): Record<string, Rules> => ({
  avatar: {
    userSummary: '主页封面是本人照片',
    userDescription: '平台核对过本人照片，主页封面与本人一致。',
    obtainDescription: '上传近期本人照片，审核通过后点亮。',
    acquisitionMode: 'APPLY',
    evidenceMinCount: 1,
    evidenceMaxCount: 3,
  },
  gold: {
    userSummary: '季度考核前列的大神',
    obtainDescription: '平台每个季度按评分、完单率和响应速度评出。',
    acquisitionMode: 'MANUAL',
    validityType: 'DAYS',
    validityDays: 90,
  },
  fun: {
    userSummary: '声音有辨识度，聊天不冷场',
    obtainDescription: '提交一段自我介绍，由三位考官试听。',
    acquisitionMode: 'HYBRID',
    requiresServiceType: 'COMPANION',
    applicationSchema: [
      {
        key: 'style',
        label: '声线',
        type: 'select',
        required: true,
        options: ['少年', '青年', '御姐', '萝莉'],
      },
      { key: 'intro', label: '自我介绍', type: 'textarea', required: true, maxLength: 300 },
    ],
    evidenceMaxCount: 1,
  },
  rank: {
    userSummary: '段位经过平台核验',
    obtainDescription: '提交游戏内段位截图，核验后展示在主页。',
    acquisitionMode: 'APPLY',
    applicationSchema: { fields: rankFields(games) },
    evidenceMinCount: 1,
    validityType: 'DAYS',
    validityDays: 90,
  },
  platform: {
    userSummary: '通过官方考核，订单全程保障',
    obtainDescription: '由平台在考核通过的大神中授予。',
    acquisitionMode: 'MANUAL',
  },
  coach: {
    userSummary: '讲得清楚，听得明白',
    obtainDescription: '提交一份教学计划和一段教学录屏截图。',
    acquisitionMode: 'APPLY',
    requiresServiceType: 'COACHING',
    applicationSchema: JSON.stringify({
      properties: { plan: { label: '教学计划', type: 'textarea', required: '1', maxLength: 500 } },
    }),
    evidenceMinCount: 1,
  },
  quick: {
    userSummary: '平均一分钟内回复',
    obtainDescription: '近 30 天平均响应低于 60 秒，即自动点亮。',
    acquisitionMode: 'AUTO',
  },
  night: {
    userSummary: '深夜也在线',
    obtainDescription: '近 30 天零点后完成 20 单，即自动点亮。',
    acquisitionMode: 'AUTO',
  },
  captain: {
    userSummary: '带得动五个人的车队',
    obtainDescription: '车队赛季开放期间可以申请。',
    acquisitionMode: 'APPLY',
    requiresServiceType: 'COMPANION',
    applicationEnabled: false,
  },
  hundred: {
    userSummary: '累计完成 100 单',
    obtainDescription: '完成第 100 单，即自动点亮。',
    acquisitionMode: 'AUTO',
  },
  fivestar: {
    userSummary: '连续 50 个五星好评',
    obtainDescription: '连续 50 单获得五星，即自动点亮。',
    acquisitionMode: 'AUTO',
  },
  streak: {
    userSummary: '带老板连胜十局',
    obtainDescription: '单日带出十连胜，即自动点亮。',
    acquisitionMode: 'AUTO',
  },
  guard: {
    userSummary: '完成安全服务培训',
    obtainDescription: '完成培训后提交结业截图。',
    acquisitionMode: 'APPLY',
    requiresServiceType: 'COMPANION',
    evidenceMinCount: 1,
    evidenceMaxCount: 2,
  },
  newstar: {
    userSummary: '入驻首月表现亮眼',
    obtainDescription: '入驻 30 天内完成 20 单，即自动点亮。',
    acquisitionMode: 'AUTO',
    validityType: 'DAYS',
    validityDays: 30,
  },
  sing: {
    userSummary: '点歌就唱，不用预热',
    obtainDescription: '写下三首拿手歌，附上歌单截图。',
    acquisitionMode: 'APPLY',
    requiresServiceType: 'COMPANION',
    applicationSchema: [{ name: 'songs', title: '拿手歌曲', required: true, hint: '三首以上，用顿号隔开' }],
  },
  partner: {
    userSummary: '一周年同行纪念',
    obtainDescription: '周年庆期间由平台授予。',
    acquisitionMode: 'MANUAL',
    validityType: 'FIXED',
    fixedExpireTime: now + 200 * 86_400_000,
  },
});

/** The available ranks depend on the selected game. */
const rankFields = (games: Game[]) => [
  {
    key: 'gameId',
    label: '认证游戏',
    type: 'SELECT',
    required: true,
    options: games.map((game) => ({ value: game.id, label: game.gameName })),
  },
  {
    key: 'rankLabel',
    label: '当前段位',
    type: 'SELECT',
    required: true,
    dependsOn: 'gameId',
    options: games.flatMap((game) => game.ranks.map((rank) => ({ value: rank, gameId: game.id }))),
  },
  { key: 'uid', label: '游戏 UID', required: true, placeholder: '在游戏的个人资料页可以找到', maxLength: 32 },
];

export const badgesIn = worldPart((world): Badge[] => {
  const rules = rulesOf(gamesIn(world), world.now());
  return pictures.map(({ file, ...badge }, index) => {
    const own = rules[badge.badgeCode]!;
    return {
      userDescription: `${own.userSummary}。勋章由平台审核，不合格会收回。`,
      earnedMessage: `恭喜获得「${badge.badgeName}」勋章`,
      requiresServiceType: null,
      applicationEnabled: own.acquisitionMode === 'APPLY' || own.acquisitionMode === 'HYBRID',
      applicationSchema: null,
      evidenceMinCount: 0,
      evidenceMaxCount: 6,
      validityType: 'PERMANENT',
      validityDays: null,
      fixedExpireTime: null,
      ...badge,
      ...own,
      id: seedId('badge', index),
      iconUrl: world.picture(file),
      sort: index,
    };
  });
});

export const badgeWithCode = (world: World, code: string): Badge =>
  badgesIn(world).find(({ badgeCode }) => badgeCode === code)!;
