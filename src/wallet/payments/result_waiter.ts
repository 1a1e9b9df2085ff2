/** Waits for a result from outside, such as from the App Store or a payment app. Only the first one counts. */
export class ResultWaiter<T> {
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
