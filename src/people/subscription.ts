import { checkGroupResult } from '@/chat_service/chat_errors';
import { BackgroundRetries } from '@/core/values/background_retries';
import { inBatches } from '@/core/values/list_readers';
import { SerialQueue } from '@/core/values/tasks';
import type { ChatAnswer } from '@/platform/chat_sdk/records';

const BATCH_SIZE = 100;

type Call = (ids: string[]) => Promise<ChatAnswer>;

/** Keeps a subscription of the chat service in line with a changing list of users. */
export class Subscription {
  private held = new Set<string>();
  private wanted: readonly string[] = [];
  private readonly queue = new SerialQueue();
  private readonly retries = new BackgroundRetries();

  constructor(
    private readonly name: string,
    private readonly subscribe: Call,
    private readonly unsubscribe: Call,
  ) {}

  /** Never fails. Failed calls are retried. */
  follow(imUserIds: readonly string[]): Promise<void> {
    this.wanted = imUserIds;
    return this.catchUp();
  }

  private catchUp(): Promise<void> {
    return this.queue.run(async () => {
      const { held, wanted } = this;
      const gone = [...held].filter((id) => !wanted.includes(id));
      const fresh = wanted.filter((id) => !held.has(id));
      try {
        await this.inTurn(gone, this.unsubscribe, `取消${this.name}`, (id) => held.delete(id));
        await this.inTurn(fresh, this.subscribe, this.name, (id) => held.add(id));
        this.retries.cancel(this);
      } catch {
        if (held === this.held) this.retries.schedule(this, () => this.catchUp());
      }
    });
  }

  /** Called when the chat service has lost all subscriptions, as after a disconnect. */
  forget() {
    this.held = new Set();
    this.retries.clear();
  }

  private async inTurn(ids: readonly string[], call: Call, name: string, done: (id: string) => unknown) {
    for (const batch of inBatches(ids, BATCH_SIZE)) {
      checkGroupResult(await call(batch), name);
      batch.forEach(done);
    }
  }
}
