/** An event with listeners. */
export class Broadcast<T> {
  private readonly listeners = new Set<(news: T) => unknown>();

  /** Returns an unsubscribe function. */
  listen(listener: (news: T) => unknown): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  send(news: T) {
    for (const listener of [...this.listeners]) listener(news);
  }
}
