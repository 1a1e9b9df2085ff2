/** Tests have no layout, without which the virtual list renders no rows. Import this to give it sizes. */
globalThis.ResizeObserver = class implements ResizeObserver {
  constructor(private readonly changed: ResizeObserverCallback) {}
  observe(target: Element) {
    const contentRect = new DOMRect(0, 0, 390, target.matches('.scroll-y') ? 844 : 60);
    queueMicrotask(() => this.changed([{ target, contentRect } as ResizeObserverEntry], this));
  }
  unobserve() {}
  disconnect() {}
};
