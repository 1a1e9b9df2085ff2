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

/** The visible filters of the signed-in user, in their order. "all" always comes first. */
class MessageFilterOrder {
  /** Undefined until `load` has been called for the signed-in user. */
  private chosen: readonly ConversationInboxFilter[] | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    new SessionScope(() => {
      this.chosen = undefined;
    });
  }

  /** The settings may read this before the conversation list has called `load`. */
  get visible(): readonly ConversationInboxFilter[] {
    return this.chosen ?? copy.read() ?? inboxFilters;
  }

  load() {
    this.chosen = copy.read() ?? inboxFilters;
  }

  /** A filter that is shown again goes to the end. */
  setMessageGroupVisible(filter: ConversationInboxFilter, visible: boolean) {
    if (filter === 'all') return;
    const others = this.visible.filter((shown) => shown !== filter);
    if (!visible) this.save(others);
    else if (others.length === this.visible.length) this.save([...others, filter]);
  }

  /** Moves a filter by `delta` positions, within the bounds of the list. */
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
