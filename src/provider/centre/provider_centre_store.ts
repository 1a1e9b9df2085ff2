import { makeAutoObservable } from 'mobx';
import { callApi, isRefused, requireJsonObject } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { type ProviderOperationsProfile, readOperationsProfile } from './provider_record';

const fetchOwnRecord = () =>
  callApi('GET', '/app/provider/me', '获取大神运营资料', {
    read: (data) => requireJsonObject(data, '大神运营资料格式异常'),
  });

/** Fails with a text that holds "档案不存在" for everybody who is no provider. */
export const loadOperationsProfile = (): Promise<ProviderOperationsProfile> =>
  fetchOwnRecord().then(readOperationsProfile);

/** The answer as it came, if it can still be read. */
const copy = accountCopy('provider_centre_v1', (stored) => readOperationsProfile(stored) && stored);

/** What a change makes of the record. */
export type CentreNews = (data: ProviderOperationsProfile) => Partial<ProviderOperationsProfile>;

/** The signed-in provider's own data, for all pages of his centre. */
export class ProviderCentreStore {
  data: ProviderOperationsProfile | undefined;
  loading = false;
  /** False for what the device kept, and after a change until its outcome has come. */
  private isCurrent = false;
  private readonly scope = new SessionScope(() => {
    this.data = undefined;
    this.loading = false;
    this.isCurrent = false;
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Whoever asks gets data that were fetched after he asked, so that a change he just made is in them. */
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

  /** For whoever changes something: the backend refuses what was made from old data. */
  async loadCurrent(): Promise<ProviderOperationsProfile> {
    if (!this.isCurrent) await this.loadProviderCentre();
    return this.data!;
  }

  /** Something of it was changed, or refused because it is another one by now. */
  outdate() {
    this.isCurrent = false;
  }

  /** The backend has accepted a change. What else has become of it the next answer tells. */
  learn(news: CentreNews) {
    this.data = this.data && { ...this.data, ...news(this.data) };
  }

  /** Whether a change whose answer got lost has happened: it would make nothing new of the record. */
  async holds(news: CentreNews): Promise<boolean> {
    await this.loadProviderCentre();
    const { data } = this;
    return data !== undefined && JSON.stringify({ ...data, ...news(data) }) === JSON.stringify(data);
  }

  /** Each change waits for the one before. It has worked even when its outcome cannot be loaded. */
  async change(write: () => Promise<void>): Promise<void> {
    try {
      await this.scope.inTurn(write);
    } finally {
      this.loadProviderCentre().catch(() => undefined);
    }
  }

  /** Like that, for what needs the version of the profile. */
  changeProfile(write: (version: number) => Promise<void>): Promise<void> {
    return this.change(async () => write((await this.loadCurrent()).profile?.version ?? 0));
  }
}

export const providerCentreStore = new ProviderCentreStore();

type Edited = Pick<ProviderOperationsProfile, 'profile' | 'shop'>;

/**
 * What a provider saves from a page of its own goes out on the record that he began with. Once that was refused he
 * knows that it has changed elsewhere, and the page follows the newest one: only what he has changed himself stays.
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
