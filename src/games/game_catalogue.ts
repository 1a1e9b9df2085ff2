import { makeAutoObservable } from 'mobx';
import { apiRequest, readApiEnvelope } from '@/core/network';
import { globalCache } from '@/core/storage/cache_store';
import { BackgroundRetries } from '@/core/values/background_retries';
import { readObjects } from '@/core/values/list_readers';
import {
  isJsonObject,
  isWebAddress,
  type JsonObject,
  readFlag,
  readInt,
  textOf,
} from '@/core/values/readers';
import { singleFlight } from '@/core/values/tasks';
import { parseHexColor } from '@/ui_kit/theme/hex_color';
import { brandColor } from '@/ui_kit/theme/palette';

export interface GameCategory {
  id: string;
  name: string;
  /** A CSS colour. */
  themeColor: string;
  iconUrl: string;
  /** In display order. */
  zones: GameZone[];
  isFeatured: boolean;
  featuredSort: number;
}

/** A server region of a game ("区服"). */
export interface GameZone {
  id: string;
  name: string;
  sort: number;
}

const SNAPSHOT_KEY = 'game_catalog_v1';
const MAX_AGE_MS = 300_000;

/** The games that providers offer. Returns the cached list and refreshes it in the background. */
export class GameCatalogue {
  /** Starts as the list of the last run. Undefined until first loaded. */
  games = readSnapshot();
  private fetchedAt = Number.NEGATIVE_INFINITY;
  /** Retries after a failure, because most pages don't ask for the list again. */
  private readonly retries = new BackgroundRetries();

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Fails only if there is no list at all. `force` waits for a new list if the backend can be reached. */
  async getCatalogueGames({ force = false } = {}): Promise<GameCategory[]> {
    if (!force && this.games) {
      if (performance.now() - this.fetchedAt > MAX_AGE_MS) this.refreshGameCatalogue().catch(() => undefined);
      return this.games;
    }
    try {
      return await this.refreshGameCatalogue();
    } catch (error) {
      if (this.games) return this.games;
      throw error;
    }
  }

  /** For pages that can show their content before the names and icons of the games have loaded. */
  prepare() {
    this.getCatalogueGames().catch(() => undefined);
  }

  readonly refreshGameCatalogue = singleFlight(async () => {
    const { answer, games } = await this.fetchGames();
    if (games.length) {
      this.games = games;
      this.fetchedAt = performance.now();
      saveSnapshot(answer);
    }
    return games;
  });

  private async fetchGames() {
    try {
      const answer = await apiRequest('GET', '/app/games', '获取游戏品类');
      const games = readAnswer(answer);
      this.retries.cancel(this);
      return { answer, games };
    } catch (error) {
      this.retries.schedule(this, () => this.refreshGameCatalogue().catch(() => undefined));
      throw error;
    }
  }
}

const readAnswer = (answer: unknown): GameCategory[] =>
  readApiEnvelope('获取游戏品类失败', readGameCategories, answer).data;

function readSnapshot(): GameCategory[] | undefined {
  const snapshot = globalCache.read(SNAPSHOT_KEY);
  if (!isJsonObject(snapshot) || readInt(snapshot.savedAt, undefined) === undefined) return undefined;
  try {
    const games = readAnswer(snapshot.rows);
    return games.length ? games : undefined;
  } catch {
    return undefined;
  }
}

const saveSnapshot = (answer: unknown) =>
  globalCache.keep(SNAPSHOT_KEY, { rows: answer, savedAt: Date.now() });

export const readGameCategories = (data: unknown): GameCategory[] =>
  readObjects(data, readGameCategory).filter(({ id, name }) => id && name);

export function readGameCategory(json: JsonObject): GameCategory {
  const id = textOf(json.id) || textOf(json.gameCode);
  const iconUrl = textOf(json.iconUrl);
  return {
    id,
    name: textOf(json.gameName),
    themeColor: parseHexColor(textOf(json.themeColor), paletteColor(id)),
    iconUrl: isWebAddress(iconUrl) ? iconUrl : '',
    zones: readObjects(json.zones, readGameZone)
      .filter(({ id, name }) => id && name)
      .sort((a, b) => a.sort - b.sort),
    isFeatured: readFlag(json.isFeatured),
    featuredSort: readInt(json.featuredSort, 0),
  };
}

const readGameZone = (json: JsonObject): GameZone => ({
  id: textOf(json.id),
  name: textOf(json.zoneName),
  sort: readInt(json.sort, 0),
});

const palette = [brandColor, '#f0b429', '#10b981', '#ff4655', '#38bdf8', '#a855f7'];

/** A colour for games without one, stable for each game. */
function paletteColor(key: string): string {
  const sum = Array.from(key).reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return palette[sum % palette.length]!;
}

/** Must be created after the functions that read the stored list. */
export const gameCatalogue = new GameCatalogue();

export const findCatalogueGame = (gameId: string | undefined): GameCategory | undefined =>
  gameCatalogue.games?.find(({ id }) => id === gameId?.trim());

export const catalogueGameZones = (gameId: string | undefined): GameZone[] =>
  findCatalogueGame(gameId)?.zones ?? [];

/** Converts zones to options for the kit's selection controls. */
export const zoneOptions = (zones: readonly Pick<GameZone, 'id' | 'name'>[]) =>
  zones.map(({ id, name }) => ({ value: id, label: name }));

/** Leaves out the entry that stands for all games. */
export const filterRealGames = (games: readonly GameCategory[]): GameCategory[] =>
  games.filter(({ id, name }) => id.trim().toLowerCase() !== 'hot' && name !== '全部');

interface Option {
  id: string;
}

/** Returns the only option, so that the user need not choose it. */
export const onlyOptionId = (options: readonly Option[]): string | undefined =>
  options.length === 1 ? options[0]!.id : undefined;

export const preferredOrOnlyOption = (
  preferredId: string | undefined,
  options: readonly Option[],
): string | undefined => (options.some(({ id }) => id === preferredId) ? preferredId : onlyOptionId(options));
