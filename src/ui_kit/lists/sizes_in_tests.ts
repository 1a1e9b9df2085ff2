/** Tests have no layout, and a long list draws no rows without one. Import this to see them. */
globalThis.ResizeObserver = class implements ResizeObserver {
  constructor(private readonly changed: ResizeObserverCallback) {}
  observe(target: Element) {
    const contentRect = new DOMRect(0, 0, 390, target.matches('.scroll-y') ? 844 : 60);
    queueMicrotask(() => this.changed([{ target, contentRect } as ResizeObserverEntry], this));
  }
  unobserve() {}
  disconnect() {}
};
