import { serviceTypeShortLabel } from '@/games/service_types';

/** 59 秒, 1 分钟, 2 小时 1 分钟 */
export function hrDurationText(seconds: number): string {
  if (seconds < 60) return `${seconds} 秒`;
  if (seconds < 3600) return `${Math.round(seconds / 60)} 分钟`;
  const minutes = Math.floor((seconds % 3600) / 60);
  return `${Math.floor(seconds / 3600)} 小时${minutes ? ` ${minutes} 分钟` : ''}`;
}

interface Direction {
  gameName?: string;
  serviceType?: string;
  zoneNames?: readonly string[];
}

/** A direction in one line: 星陨纪元 · 陪 · 星海一区 / 星海二区 */
export const directionText = (
  { gameName, serviceType = '', zoneNames = [] }: Direction,
  anyGame = '未知游戏',
): string =>
  [
    gameName || anyGame,
    serviceTypeShortLabel(serviceType) || '全部服务',
    zoneNames.filter((name) => name.trim()).join(' / '),
  ]
    .filter(Boolean)
    .join(' · ');
