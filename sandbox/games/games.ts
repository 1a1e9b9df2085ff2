import { readFileSync } from 'node:fs';
import { type Call, refuse } from '../routes';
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
  /** From lowest to highest. */
  ranks: string[];
  zones: { id: string; zoneName: string; sort: number }[];
  serviceTypes: { serviceType: ServiceType; onboardingEnabled: '0' | '1' }[];
}

const serviceTypes = ['COMPANION', 'COACHING'] as const;
export type ServiceType = (typeof serviceTypes)[number];

/** The names of a game's regions with these ids. */
export const zoneNamesOf = ({ zones }: Game, zoneIds: readonly string[]): string[] =>
  zones.filter(({ id }) => zoneIds.includes(id)).map(({ zoneName }) => zoneName);

/** Reads the service type of a request. */
export const serviceTypeIn = ({ text }: Pick<Call, 'text'>): ServiceType =>
  serviceTypes.find((type) => type === text('serviceType')) ?? refuse('服务类型不存在');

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
