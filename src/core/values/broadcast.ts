/** Something that happens now and then, for whoever listens. */
export class Broadcast<T> {
  private readonly listeners = new Set<(news: T) => unknown>();

  /** Gives its release. */
  listen(listener: (news: T) => unknown): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  send(news: T) {
    for (const listener of [...this.listeners]) listener(news);
  }
}
