const EDGE = 72;
/** In pixels per frame. */
const MAX_SPEED = 12;

/** Scrolls a list while an element is dragged near its top or bottom edge. */
export class EdgeScroll {
  private readonly scroller: Element;
  private readonly start: number;
  private finger = { y: 0, dy: 0 };
  private frame = 0;

  constructor(
    held: Element,
    /** Receives the distance that the element has moved within the list. */
    private readonly onMove: (dy: number) => void,
  ) {
    this.scroller = scrollerOf(held);
    this.start = this.scroller.scrollTop;
  }

  follow(y: number, dy: number) {
    this.finger = { y, dy };
    this.onMove(dy + this.scrolled);
    if (!this.frame) this.frame = requestAnimationFrame(this.run);
  }

  /** Returns the distance scrolled. */
  stop(): number {
    cancelAnimationFrame(this.frame);
    return this.scrolled;
  }

  private get scrolled() {
    return this.scroller.scrollTop - this.start;
  }

  private run = () => {
    this.frame = 0;
    const { top, bottom } = this.scroller.getBoundingClientRect();
    const { y, dy } = this.finger;
    const depth = Math.max(0, y - (bottom - EDGE)) - Math.max(0, top + EDGE - y);
    if (!depth) return;
    const before = this.scroller.scrollTop;
    this.scroller.scrollTop += Math.max(-1, Math.min(1, depth / EDGE)) * MAX_SPEED;
    if (this.scroller.scrollTop !== before) this.follow(y, dy);
  };
}

function scrollerOf(element: Element): Element {
  let outer = element.parentElement;
  while (outer && !/auto|scroll/.test(getComputedStyle(outer).overflowY)) outer = outer.parentElement;
  return outer ?? document.documentElement;
}
