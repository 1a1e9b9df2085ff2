import { makeAutoObservable } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import { type ConversationInboxFilter, inboxFilters } from './inbox';

const copy = accountCopy<readonly ConversationInboxFilter[]>('message_filter_order_v1', (stored) => {
  if (!Array.isArray(stored)) return undefined;
  const named = readTexts(stored).filter((name): name is ConversationInboxFilter =>
    inboxFilters.includes(name as ConversationInboxFilter),
  );
  return withAllFirst(named);
});

const withAllFirst = (filters: readonly ConversationInboxFilter[]) => [
  ...new Set<ConversationInboxFilter>(['all', ...filters]),
];

/** Which filters the signed-in user wants to see, and in which order. "all" is always the first. */
class MessageFilterOrder {
  /** None until `load` has read it for the signed-in user. */
  private chosen: readonly ConversationInboxFilter[] | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    new SessionScope(() => {
      this.chosen = undefined;
    });
  }

  /** Also for the settings, which may be open before the list of chats ever was. */
  get visible(): readonly ConversationInboxFilter[] {
    return this.chosen ?? copy.read() ?? inboxFilters;
  }

  load() {
    this.chosen = copy.read() ?? inboxFilters;
  }

  /** One that comes back stands at the end. */
  setMessageGroupVisible(filter: ConversationInboxFilter, visible: boolean) {
    if (filter === 'all') return;
    const others = this.visible.filter((shown) => shown !== filter);
    if (!visible) this.save(others);
    else if (others.length === this.visible.length) this.save([...others, filter]);
  }

  /** By so many places, as far as there is room. */
  moveMessageGroup(filter: ConversationInboxFilter, delta: number) {
    const place = this.visible.indexOf(filter);
    if (place < 1) return;
    const others = this.visible.filter((shown) => shown !== filter);
    const next = Math.min(Math.max(place + delta, 1), others.length);
    this.save([...others.slice(0, next), filter, ...others.slice(next)]);
  }

  private save(order: readonly ConversationInboxFilter[]) {
    this.chosen = withAllFirst(order);
    copy.keep(this.chosen);
  }
}

export const messageFilterOrder = new MessageFilterOrder();
