interface VipLevel {
  /** The maximum number of games, and of services for each. */
  maxGames: number;
  maxServicesPerGame: number;
  /** The maximum number of orders at once. */
  maxOrders: number;
}

/** By level, starting with 0 for no membership. The backend enforces these limits. */
export const vipLevels: readonly VipLevel[] = [
  { maxGames: 1, maxServicesPerGame: 1, maxOrders: 0 },
  { maxGames: 2, maxServicesPerGame: 2, maxOrders: 4 },
  { maxGames: 3, maxServicesPerGame: 2, maxOrders: 6 },
  { maxGames: 4, maxServicesPerGame: 2, maxOrders: 8 },
  { maxGames: 5, maxServicesPerGame: 3, maxOrders: 10 },
  { maxGames: 6, maxServicesPerGame: 3, maxOrders: 12 },
  { maxGames: 8, maxServicesPerGame: 4, maxOrders: 15 },
  { maxGames: 10, maxServicesPerGame: 4, maxOrders: 20 },
];

export const topVipLevel = vipLevels.length - 1;

/** "" for level 0. */
export const vipLevelName = (level: number) => (level ? `星耀 V${level}` : '');
