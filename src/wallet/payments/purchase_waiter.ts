/** A result that comes from elsewhere, such as an app that was opened. Only the first outcome counts. */
export class PurchaseWaiter<T> {
  readonly result: Promise<T>;
  complete!: (value: T) => void;
  fail!: (error: unknown) => void;

  constructor() {
    this.result = new Promise<T>((resolve, reject) => {
      this.complete = resolve;
      this.fail = reject;
    });
    // It may fail before or after somebody waits for it.
    this.result.catch(() => undefined);
  }
}
