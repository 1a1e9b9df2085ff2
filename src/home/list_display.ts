import { makeAutoObservable } from 'mobx';
import { globalCache } from '@/core/storage/cache_store';
import { isJsonObject, readInt } from '@/core/values/readers';
import { singleFlight } from '@/core/values/tasks';
import { fetchListDisplay } from '@/provider/public/api';
import { type ListDisplayConfig, readListDisplayConfig } from '@/provider/public/records';

const SNAPSHOT_KEY = 'provider_list_display_v1';

/** The platform's figures above the list of masters, kept from one run to the next. */
export class ListDisplayService {
  current: ListDisplayConfig | undefined;
  private isFresh = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Takes over the figures of the last run. */
  restore(): void {
    this.current ??= readSnapshot();
  }

  /** Gives what is known and asks the backend once in each run. */
  async getListDisplay(): Promise<ListDisplayConfig> {
    this.restore();
    if (this.current && this.isFresh) return this.current;
    const fetched = this.fetchListDisplay();
    if (!this.current) return fetched;
    fetched.catch(() => undefined);
    return this.current;
  }

  /** Always asks. When that fails, `current` stays as it was. */
  readonly fetchListDisplay = singleFlight(async () => {
    const config = await fetchListDisplay();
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
