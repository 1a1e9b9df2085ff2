import { seedId } from '../seed_ids';
import { worldPart } from '../world';
import { type Game, gamesIn, type ServiceType } from './games';

/** A package defined by the platform and sold by providers. */
export interface PackageTemplate {
  id: string;
  gameId: string;
  serviceType: ServiceType;
  packageName: string;
  description: string;
  /** In gold beans. */
  price: number;
  durationMinutes: number;
  serviceSpec: string;
  groupId: string;
  groupName: string;
  /** The zones where it is sold. Empty for all. */
  zoneIds: string[];
  /** The VIP level that a provider needs to sell it. */
  minVipLevel: number;
}

type Offer = [group: string, name: string, description: string, price: number, minutes: number, spec: string];

const matchOffers: Record<ServiceType, Offer[]> = {
  COMPANION: [
    ['开黑陪玩', '双排开黑 · 3 局', '开麦双排打满三局，中途掉线补一局', 45, 75, '3 局'],
    ['开黑陪玩', '语音陪玩 · 1 小时', '想打就打，想聊就聊', 38, 60, '1 小时'],
    ['畅玩时段', '夜场畅玩 · 4 小时', '晚上八点以后开始，可以分两晚用完', 138, 240, '4 小时'],
  ],
  COACHING: [
    ['上分计划', '上分冲刺 · 5 局', '按你的习惯定打法，每局讲一个重点', 88, 150, '5 局'],
    ['上分计划', '单点突破 · 1 小时', '操作、意识、节奏，任选一项练到会', 60, 60, '1 小时'],
    ['录像复盘', '录像复盘 · 2 局', '发来录像，逐段讲解并附文字小结', 36.5, 45, '2 局'],
  ],
};

const journeyOffers: Record<ServiceType, Offer[]> = {
  COMPANION: [
    ['结伴同行', '陪你闯关 · 1 小时', '卡在哪里就从哪里开始', 32, 60, '1 小时'],
    ['结伴同行', '剧情同行 · 2 小时', '不剧透，陪你慢慢看完一章', 58, 120, '2 小时'],
    ['畅玩时段', '一日搭子 · 4 小时', '当天随叫随到，累计四小时', 108, 240, '4 小时'],
  ],
  COACHING: [
    ['攻略教学', '机制讲解 · 1 小时', '边打边讲，听不懂就再来一遍', 48, 60, '1 小时'],
    ['攻略教学', '难关攻略 · 3 次', '三次挑战内带你过，过不了下次免费', 75, 90, '3 次'],
    ['养成规划', '养成规划 · 1 次', '看你的账号给一份接下来两周的计划', 28, 40, '1 次'],
  ],
};

const journeys = ['cloud', 'tide', 'mecha', 'ink', 'train'];

export const packageTemplatesIn = worldPart((world): PackageTemplate[] =>
  gamesIn(world).flatMap((game, index) => [
    ...templatesOf(game, 'COMPANION', index * 20),
    ...templatesOf(game, 'COACHING', index * 20 + 10),
  ]),
);

function templatesOf(game: Game, serviceType: ServiceType, firstIndex: number): PackageTemplate[] {
  const offers = (journeys.includes(game.gameCode) ? journeyOffers : matchOffers)[serviceType];
  const groups = [...new Set(offers.map(([group]) => group))];
  return offers.map(
    ([groupName, packageName, description, price, durationMinutes, serviceSpec], position) => {
      const isLong = durationMinutes >= 240;
      return {
        id: seedId('packageTemplate', firstIndex + position),
        gameId: game.id,
        serviceType,
        packageName,
        description,
        price,
        durationMinutes,
        serviceSpec,
        groupId: seedId('packageGroup', firstIndex + groups.indexOf(groupName)),
        groupName,
        zoneIds: isLong ? [game.zones[0]!.id] : [],
        minVipLevel: isLong ? 2 : 0,
      };
    },
  );
}
