/** A promise that is settled from outside, such as by another app. Only the first result counts. */
export class PurchaseWaiter<T> {
  readonly result: Promise<T>;
  complete!: (value: T) => void;
  fail!: (error: unknown) => void;

  constructor() {
    this.result = new Promise<T>((resolve, reject) => {
      this.complete = resolve;
      this.fail = reject;
    });
    // Prevents an "unhandled rejection" if nothing is waiting.
    this.result.catch(() => undefined);
  }
}
