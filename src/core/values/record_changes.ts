import { Broadcast } from './broadcast';

/** What happened to one record, or to nobody knows which. */
export interface RecordChange<Row> {
  id?: string;
  /** The fields that are new; without them only the backend knows. */
  news?: Partial<Row>;
  isGone?: boolean;
}

/**
 * Whoever changes a record tells it here, and every list and page that shows it follows:
 *
 *     export const groupChanges = new RecordChanges<GroupInfo>();
 *     groupChanges.tell(groupId, { name });                        // after the change was accepted
 *     list.follow(groupChanges);                                   // a PagedList
 *     scope.own(groupChanges.listen(({ id }) => id === groupId && this.load()));
 */
export class RecordChanges<Row extends object> {
  private readonly changes = new Broadcast<RecordChange<Row>>();

  /** Without an id all records may have changed. */
  tell(id?: string, news?: Partial<Row>) {
    this.changes.send({ id, news });
  }

  tellGone(id: string) {
    this.changes.send({ id, isGone: true });
  }

  /** Gives its release. */
  listen(listener: (change: RecordChange<Row>) => unknown): () => void {
    return this.changes.listen(listener);
  }
}
