import { makeAutoObservable } from 'mobx';
import { callApi, isRefused, requireJsonObject } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { isSameContent } from '@/core/values/same_content';
import { type ProviderOperationsProfile, readOperationsProfile } from './provider_record';

const fetchOwnRecord = () =>
  callApi('GET', '/app/provider/me', '获取大神运营资料', {
    read: (data) => requireJsonObject(data, '大神运营资料格式异常'),
  });

/** For users who are not providers, it fails with a text that contains "档案不存在". */
export const loadOperationsProfile = (): Promise<ProviderOperationsProfile> =>
  fetchOwnRecord().then(readOperationsProfile);

/** The cached raw answer. */
const copy = accountCopy('provider_centre_v1', (stored) => readOperationsProfile(stored) && stored);

/** The fields that a change sets in the record. */
export type CentreNews = (data: ProviderOperationsProfile) => Partial<ProviderOperationsProfile>;

/** The user's provider record, shared by all pages of the centre. */
export class ProviderCentreStore {
  data: ProviderOperationsProfile | undefined;
  loading = false;
  /** False for cached data, and after a change until the record was reloaded. */
  private isCurrent = false;
  private readonly scope = new SessionScope(() => {
    this.data = undefined;
    this.loading = false;
    this.isCurrent = false;
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Always sends a new request, so that the result includes the latest change. */
  async loadProviderCentre(): Promise<void> {
    this.loading = true;
    try {
      const kept = this.data ? undefined : copy.read();
      if (kept) this.data = readOperationsProfile(kept);
      await this.scope.reload('centre', fetchOwnRecord, (answer) => {
        this.data = readOperationsProfile(answer);
        this.isCurrent = true;
        copy.keep(answer);
      });
    } finally {
      this.loading = this.scope.isBusy('centre');
    }
  }

  /** For changes, which the backend refuses if they are based on old data. */
  async loadCurrent(): Promise<ProviderOperationsProfile> {
    if (!this.isCurrent) await this.loadProviderCentre();
    return this.data!;
  }

  /** Marks the record as outdated, after a change or a version conflict. */
  outdate() {
    this.isCurrent = false;
  }

  /** Applies an accepted change. A reload brings its other effects. */
  learn(news: CentreNews) {
    this.data = this.data && { ...this.data, ...news(this.data) };
  }

  /** Whether a change whose answer got lost has happened, that is, would change nothing now. */
  async holds(news: CentreNews): Promise<boolean> {
    await this.loadProviderCentre();
    const { data } = this;
    return data !== undefined && isSameContent({ ...data, ...news(data) }, data);
  }

  /** Runs changes in sequence. A failed reload afterwards is no failure of the change. */
  async change(write: () => Promise<void>): Promise<void> {
    try {
      await this.scope.inTurn(write);
    } finally {
      this.loadProviderCentre().catch(() => undefined);
    }
  }

  /** Like `change`, for requests that need the version of the profile. */
  changeProfile(write: (version: number) => Promise<void>): Promise<void> {
    return this.change(async () => write((await this.loadCurrent()).profile?.version ?? 0));
  }
}

export const providerCentreStore = new ProviderCentreStore();

type Edited = Pick<ProviderOperationsProfile, 'profile' | 'shop'>;

/**
 * Saves an editor page with the version that it was opened with. After a version conflict the page follows the newest
 * record and keeps only the user's own changes.
 */
export class ProviderEdit {
  constructor(
    private base: { profile?: Versioned; shop?: Versioned } | undefined,
    private readonly follow: (newest: Edited) => void,
  ) {}

  async save(write: (profileVersion: number, shopVersion: number) => Promise<void>): Promise<void> {
    const { profile, shop } = this.base ?? (await this.renew());
    try {
      await providerCentreStore.change(() => write(profile?.version ?? 0, shop?.version ?? 0));
    } catch (error) {
      this.base = undefined;
      if (isRefused(error)) await this.renew().catch(() => undefined);
      throw error;
    }
  }

  private async renew(): Promise<Edited> {
    const newest = await providerCentreStore.loadCurrent();
    this.base = newest;
    this.follow(newest);
    return newest;
  }
}

type Versioned = { version: number };
