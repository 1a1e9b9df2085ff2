import { makeAutoObservable } from 'mobx';
import { callApi, requireJsonObject } from '@/core/network';
import { globalCache } from '@/core/storage/cache_store';
import { isJsonObject, readInt, textOr } from '@/core/values/readers';
import { singleFlight } from '@/core/values/tasks';

/** The figures of the platform above the list of providers, ready to show. */
export interface ListDisplayConfig {
  certifiedCount: string;
  averageRating: string;
  completedCount: string;
  completionRate: string;
}

const SNAPSHOT_KEY = 'provider_list_display_v1';

/** The platform's figures above the list of providers, kept from one run to the next. */
export class ListDisplayService {
  current = readSnapshot();
  private isFresh = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Gives what is known and asks the backend once in each run. */
  async getListDisplay(): Promise<ListDisplayConfig> {
    if (this.current && this.isFresh) return this.current;
    const fetched = this.fetchListDisplay();
    if (!this.current) return fetched;
    fetched.catch(() => undefined);
    return this.current;
  }

  /** Always asks. When that fails, `current` stays as it was. */
  readonly fetchListDisplay = singleFlight(async () => {
    const config = await callApi('GET', '/app/providers/list-display', '获取大神列表展示配置', {
      read: readListDisplayConfig,
    });
    this.current = config;
    this.isFresh = true;
    globalCache.keep(SNAPSHOT_KEY, { value: config, savedAt: Date.now() });
    return config;
  });
}

export const listDisplayService = new ListDisplayService();

function readSnapshot(): ListDisplayConfig | undefined {
  const snapshot = globalCache.read(SNAPSHOT_KEY);
  if (!isJsonObject(snapshot) || !isJsonObject(snapshot.value)) return undefined;
  return readInt(snapshot.savedAt, undefined) === undefined
    ? undefined
    : readListDisplayConfig(snapshot.value);
}

function readListDisplayConfig(data: unknown): ListDisplayConfig {
  const json = requireJsonObject(data, '展示配置格式异常');
  return {
    certifiedCount: textOr(json.certifiedCount, '--'),
    averageRating: textOr(json.averageRating, '--'),
    completedCount: textOr(json.completedCount, '--'),
    completionRate: textOr(json.completionRate, '--'),
  };
}
