import { providerRate } from '../orders/steps/money';
import { growthRules, levelRanges } from './growth';
import { levelsOnSale, plans } from './plans';
import { vipLevelName, vipLevels } from './vip_levels';

const benefitsOf = (level: number) => {
  const { maxGames, maxServicesPerGame, maxOrders } = vipLevels[level]!;
  return [
    { code: 'vip_badge', title: '星耀身份标识' },
    { code: 'provider_share_rate', title: `服务收入分成 ${providerRate}%` },
    { code: 'provider_max_games', title: `最多经营 ${maxGames} 个游戏` },
    { code: 'provider_max_services_per_game', title: `每个游戏 ${maxServicesPerGame} 个服务` },
    { code: 'provider_max_active_orders', title: `同时接 ${maxOrders} 个订单` },
    ...(level > 1 ? [{ code: 'provider_premium_packages', title: '解锁高阶服务套餐' }] : []),
    ...(level > 4 ? [{ code: 'vip_service', title: '专属客服优先接待' }] : []),
    ...(level > 5 ? [{ code: 'vip_decor', title: '限定资料卡封面' }] : []),
  ];
};

export const configurationRecord = () => ({
  vipLevels: levelsOnSale.map((level) => ({
    vipLevel: level,
    levelName: vipLevelName(level),
    benefitsJson: JSON.stringify(benefitsOf(level)),
    iconUrl: null,
  })),
  plans,
  growthRules,
  levelRanges,
});
