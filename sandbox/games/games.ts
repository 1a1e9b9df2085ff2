import { readFileSync } from 'node:fs';
import { seedId } from '../seed_ids';
import { worldPart } from '../world';

export interface Game {
  id: string;
  gameCode: string;
  gameName: string;
  themeColor: string;
  iconUrl: string;
  isFeatured: boolean;
  featuredSort: number;
  /** From the lowest to the highest. */
  ranks: string[];
  zones: { id: string; zoneName: string; sort: number }[];
  serviceTypes: { serviceType: ServiceType; onboardingEnabled: '0' | '1' }[];
}

export type ServiceType = 'COMPANION' | 'COACHING';

type GameSeed = Pick<
  Game,
  'gameCode' | 'gameName' | 'themeColor' | 'isFeatured' | 'featuredSort' | 'ranks'
> & {
  icon: string;
  zones: { zoneName: string; sort: number }[];
};

const seeds: GameSeed[] = JSON.parse(readFileSync(new URL('../world/games.json', import.meta.url), 'utf8'));

export const gamesIn = worldPart((world): Game[] =>
  seeds.map(({ icon, zones, ...game }, index) => ({
    ...game,
    id: seedId('game', index),
    iconUrl: world.picture(icon),
    zones: zones.map((zone, position) => ({ id: seedId('zone', index * 100 + position), ...zone })),
    serviceTypes: [
      { serviceType: 'COMPANION', onboardingEnabled: '1' },
      { serviceType: 'COACHING', onboardingEnabled: game.gameCode === 'cube' ? '0' : '1' },
    ],
  })),
);
