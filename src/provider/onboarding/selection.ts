import { makeAutoObservable } from 'mobx';
import { onlyOptionId } from '@/games/game_catalogue';
import { serviceTypeShortLabel } from '@/games/service_types';
import type { ProviderEntitlement } from '@/member/centre/provider_entitlement';
import type { Direction, OnboardableGame, Wish } from './application';

/** The service types by game, in the order of selection. A selected game may have none yet. */
type Directions = ReadonlyMap<string, readonly string[]>;

function byGame(directions: readonly Direction[]): Map<string, string[]> {
  const games = new Map<string, string[]>();
  for (const { gameId, serviceType } of directions) {
    games.set(gameId, [...(games.get(gameId) ?? []), serviceType]);
  }
  return games;
}

const keyOf = ({ gameId, serviceType }: Direction) => `${gameId}#${serviceType}`;

/** A message for the user after a tap. */
export interface Remark {
  tone: 'info' | 'warning';
  text: string;
}

const info = (text: string): Remark => ({ tone: 'info', text });
const warning = (text: string): Remark => ({ tone: 'warning', text });

/** With a limit of one, a new applicant's next choice replaces the first. */
const isMovable = (limit: number | undefined, held: number, hasOpened: boolean) =>
  limit === 1 && held === 1 && !hasOpened;

/** The selected games, services and regions of an application, within the applicant's limits. */
export class DirectionSelection {
  games: readonly OnboardableGame[] = [];
  /** Already granted. They cannot be changed here. */
  opened: Directions = new Map();
  private limits: Pick<ProviderEntitlement, 'maxGames' | 'maxServicesPerGame'> | undefined;
  private chosen: Directions = new Map();
  /** The regions by direction. Those of deselected directions are kept for a second selection. */
  private zones: ReadonlyMap<string, readonly string[]> = new Map();

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  learn(games: readonly OnboardableGame[], entitlement: ProviderEntitlement | undefined) {
    this.games = games;
    this.limits = entitlement;
  }

  setOpened(directions: readonly Direction[]) {
    this.opened = byGame(directions);
  }

  /** Undefined until loaded. Until then only the backend checks the limit. */
  get maxGames() {
    return this.limits && Math.max(this.limits.maxGames, 1);
  }

  get maxDirections() {
    return this.limits && Math.max(this.limits.maxServicesPerGame, 1);
  }

  get chosenGames(): OnboardableGame[] {
    return this.games.filter(({ id }) => this.hasGame(id));
  }

  hasGame(id: string) {
    return this.chosen.has(id) || this.opened.has(id);
  }

  newDirectionsOf(gameId: string): readonly string[] {
    return this.chosen.get(gameId) ?? [];
  }

  openedDirectionsOf(gameId: string): readonly string[] {
    return this.opened.get(gameId) ?? [];
  }

  toggleGame({ id, name }: OnboardableGame): Remark | undefined {
    if (this.opened.has(id)) return info('已有游戏不可移除，可在下一步添加新的服务方向');
    const chosen = new Map(this.chosen);
    const held = new Set([...this.opened.keys(), ...chosen.keys()]).size;
    const isFull = held >= (this.maxGames ?? Number.POSITIVE_INFINITY);
    if (!chosen.delete(id)) {
      if (isFull && !isMovable(this.maxGames, held, this.opened.size > 0)) {
        return warning(`当前权益最多选择 ${this.maxGames} 个游戏`);
      }
      if (isFull) chosen.clear();
      chosen.set(id, []);
      this.chosen = chosen;
      return isFull ? info(`已切换为${name}`) : undefined;
    }
    this.chosen = chosen;
    return undefined;
  }

  toggleDirection({ id }: OnboardableGame, serviceType: string): Remark | undefined {
    const opened = this.openedDirectionsOf(id);
    const own = this.newDirectionsOf(id);
    if (opened.includes(serviceType)) return info('该服务方向已开通，不可重复选择或取消');
    if (own.includes(serviceType)) {
      this.choose(
        id,
        own.filter((type) => type !== serviceType),
      );
      return undefined;
    }
    const held = opened.length + own.length;
    if (held < (this.maxDirections ?? Number.POSITIVE_INFINITY)) {
      this.choose(id, [...own, serviceType]);
      return undefined;
    }
    if (!isMovable(this.maxDirections, held, opened.length > 0)) {
      return warning(`每个游戏最多选择 ${this.maxDirections} 个服务`);
    }
    this.choose(id, [serviceType]);
    return info(`已切换为${serviceTypeShortLabel(serviceType)}`);
  }

  /** Games without a direction are left out of the application. */
  private choose(gameId: string, serviceTypes: readonly string[]) {
    const chosen = new Map(this.chosen);
    if (serviceTypes.length) chosen.set(gameId, serviceTypes);
    else chosen.delete(gameId);
    this.chosen = chosen;
  }

  setZones(direction: Direction, zoneIds: Iterable<string>) {
    this.zones = new Map(this.zones).set(keyOf(direction), [...zoneIds]);
  }

  /** In catalogue order. A single region is preselected. */
  zoneIdsOf(direction: Direction): string[] {
    const { zones = [] } = this.games.find(({ id }) => id === direction.gameId) ?? {};
    const chosen = this.zones.get(keyOf(direction)) ?? [onlyOptionId(zones)];
    return zones.map(({ id }) => id).filter((id) => chosen.includes(id));
  }

  get wishes(): Wish[] {
    return [...this.chosen].flatMap(([gameId, serviceTypes]) =>
      serviceTypes.map((serviceType) => {
        const direction = { gameId, serviceType };
        return { ...direction, zoneIds: this.zoneIdsOf(direction) };
      }),
    );
  }

  /** What is missing, as a request to the user. */
  get fault(): string | undefined {
    if (!this.chosen.size || [...this.chosen.values()].some((serviceTypes) => !serviceTypes.length)) {
      return '请为每个游戏至少选择一个服务方向';
    }
    const direction = this.firstDirectionWithoutZones;
    return direction && `请为「${direction}」勾选至少一个能接的区服`;
  }

  private get firstDirectionWithoutZones(): string | undefined {
    for (const { gameId, serviceType, zoneIds } of this.wishes) {
      const game = this.games.find(({ id }) => id === gameId);
      if (game?.zones.length && !zoneIds.length)
        return `${game.name} · ${serviceTypeShortLabel(serviceType)}`;
    }
    return undefined;
  }

  /** Shown at the bottom of the page. */
  get summary(): string {
    const parts = [...this.chosen]
      .filter(([, serviceTypes]) => serviceTypes.length)
      .map(([gameId, serviceTypes]) => {
        const { name } = this.games.find(({ id }) => id === gameId) ?? { name: '未知游戏' };
        return `${name} · ${serviceTypes.map((type) => serviceTypeShortLabel(type)).join('/')}`;
      });
    return parts.length ? `已选：${parts.join('，')}` : '还没选主场';
  }

  /** The state to store on the device. */
  get draft(): SelectionDraft {
    return { chosen: [...this.chosen], zones: [...this.zones] };
  }

  /** Restores an earlier selection as far as it is still available. */
  prefill({ chosen, zones }: SelectionDraft) {
    const offered = chosen.flatMap(([gameId, serviceTypes]) => {
      const game = this.games.find(({ id }) => id === gameId);
      if (!game) return [];
      const opened = this.openedDirectionsOf(gameId);
      const open = serviceTypes.filter((type) => game.serviceTypes.includes(type) && !opened.includes(type));
      return open.length || !serviceTypes.length ? [[gameId, open] as const] : [];
    });
    this.chosen = new Map(offered);
    this.zones = new Map(zones);
  }

  clear() {
    this.chosen = new Map();
    this.zones = new Map();
  }
}

/** Turns an earlier application into a selection. */
export const draftOf = (wishes: readonly Wish[]): SelectionDraft => ({
  chosen: [...byGame(wishes)],
  zones: wishes.filter(({ zoneIds }) => zoneIds.length).map((wish) => [keyOf(wish), wish.zoneIds]),
});

export interface SelectionDraft {
  chosen: (readonly [gameId: string, serviceTypes: readonly string[]])[];
  zones: (readonly [direction: string, zoneIds: readonly string[]])[];
}
