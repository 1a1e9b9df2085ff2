import { makeAutoObservable, observable } from 'mobx';
import { callApi, requireJsonObject } from '@/core/network';
import { FetchOnce } from '@/core/session/fetch_once';
import { SessionScope } from '@/core/session/session_scope';
import { inBatches, readTexts } from '@/core/values/list_readers';
import { textOf } from '@/core/values/readers';
import type { Profile } from '@/platform/chat_sdk/records';

const BATCH_SIZE = 200;

/** The services that users offer, "COMPANION" and "COACHING", by chat user id. */
class ServiceTagCache {
  private readonly tags = observable.map<string, readonly string[]>({}, { deep: false });
  private readonly asked = new FetchOnce((ids) => this.ask(ids));
  private readonly scope = new SessionScope(() => {
    this.tags.clear();
    this.asked.clear();
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  servicesOf(imUserId: string): readonly string[] {
    return this.tags.get(imUserId) ?? [];
  }

  /** Reads the services from chat profiles. */
  take(profiles: readonly Profile[]) {
    for (const { userId, customInfo } of profiles) {
      const services = servicesIn(textOf(customInfo?.svc).toUpperCase());
      if (services.length && `${services}` !== `${this.tags.get(userId)}`) this.tags.set(userId, services);
    }
  }

  request(imUserIds: readonly string[]): Promise<void> {
    return this.asked.request(imUserIds.filter((id) => !this.tags.has(id)));
  }

  private async ask(imUserIds: readonly string[]) {
    for (const ids of inBatches(imUserIds, BATCH_SIZE)) {
      this.tags.merge(await this.scope.within(fetchServiceTags(ids)));
    }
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
