import { Broadcast } from './broadcast';

/** A change to one record, or to unknown ones. */
export interface RecordChange<Row> {
  id?: string;
  /** The new values; without them the record has to be fetched again. */
  news?: Partial<Row>;
  isGone?: boolean;
}

/** Returns the record with its new values, or unchanged if they are older, such as in a late answer. */
export function withNews<Row extends object>(row: Row, news: Partial<Row>): Row {
  const [known, sent] = [row, news].map((record: { version?: number }) => record.version);
  return known !== undefined && sent !== undefined && sent < known ? row : { ...row, ...news };
}

/**
 * Announces changes of records to the lists and pages that show them:
 *
 *     export const groupChanges = new RecordChanges<GroupInfo>();
 *     groupChanges.notify(groupId, { name });                      // after the change was accepted
 *     list.follow(groupChanges);                                   // a PagedList
 *     scope.onClose(groupChanges.listen(({ id }) => id === groupId && this.load()));
 */
export class RecordChanges<Row extends object> {
  private readonly changes = new Broadcast<RecordChange<Row>>();

  /** Without an id, any record may have changed. */
  notify(id?: string, news?: Partial<Row>) {
    this.changes.send({ id, news });
  }

  notifyRemoved(id: string) {
    this.changes.send({ id, isGone: true });
  }

  /** Returns an unsubscribe function. */
  listen(listener: (change: RecordChange<Row>) => unknown): () => void {
    return this.changes.listen(listener);
  }
}
