import { makeAutoObservable, observable } from 'mobx';
import { callApi, requireJsonObject } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { readTexts } from '@/core/values/list_readers';
import { textOf } from '@/core/values/readers';
import { SerialQueue } from '@/core/values/tasks';
import type { Profile } from '@/platform/chat_sdk/records';

const MOST_AT_ONCE = 200;

/** Which services people offer, "COMPANION" and "COACHING", by their chat user ids. */
class ServiceTagCache {
  private readonly tags = observable.map<string, readonly string[]>({}, { deep: false });
  private readonly asked = new Set<string>();
  private readonly queue = new SerialQueue();
  private readonly scope = new SessionScope(() => {
    this.tags.clear();
    this.asked.clear();
  });

  constructor() {
    makeAutoObservable<ServiceTagCache, 'asked' | 'queue' | 'scope'>(
      this,
      { asked: false, queue: false, scope: false },
      { autoBind: true },
    );
  }

  servicesOf(imUserId: string): readonly string[] {
    return this.tags.get(imUserId) ?? [];
  }

  /** The chat tells the services along with a person, in short. */
  take(profiles: readonly Profile[]) {
    for (const { userId, customInfo } of profiles) {
      const services = servicesIn(textOf(customInfo?.svc).toUpperCase());
      if (services.length && `${services}` !== `${this.tags.get(userId)}`) this.tags.set(userId, services);
    }
  }

  /** Asks for those that are not known yet. Whoever is left out, or was in a call that failed, is asked for again. */
  async request(imUserIds: readonly string[]): Promise<void> {
    const isUnknown = (id: string) => id && !this.tags.has(id) && !this.asked.has(id);
    const ids = [...new Set(imUserIds)].filter(isUnknown).slice(0, MOST_AT_ONCE);
    if (!ids.length) return;
    for (const id of ids) this.asked.add(id);
    await this.queue
      .run(() => this.scope.within(fetchServiceTags(ids)))
      .then((tags) => this.tags.merge(tags))
      .catch(() => undefined);
    for (const id of ids) this.asked.delete(id);
  }
}

export const serviceTags = new ServiceTagCache();

const servicesIn = (letters: string) => [
  ...(letters.includes('P') ? ['COMPANION'] : []),
  ...(letters.includes('C') ? ['COACHING'] : []),
];

const fetchServiceTags = (imUserIds: readonly string[]) =>
  callApi('GET', '/app/providers/service-tags', '获取服务类型', {
    query: { imUserIds: imUserIds.join(',') },
    read: (data) =>
      Object.entries(requireJsonObject(data)).map(([id, tags]): [string, string[]] => [id, readTexts(tags)]),
  });
