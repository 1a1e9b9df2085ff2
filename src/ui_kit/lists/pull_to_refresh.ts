import { type RefObject, useEffect, useRef, useState } from 'react';
import { placeOf, slide, useGesture } from '../gestures';
import { showErrorToast } from '../overlays/toasts';
import { lightHaptic } from '../theme/haptics';

/** `pull` and `armed` while a finger is on it, `dismissing` while the list springs back after a refresh. */
export type RefreshMode = 'idle' | 'pull' | 'armed' | 'refreshing' | 'dismissing';

interface Pull {
  /** Undefined turns off pull-to-refresh. */
  onRefresh?: () => unknown;
  /** Releasing above this height starts a refresh. */
  armAt: number;
  /** The height of the header during the refresh. */
  holdAt: number;
  /** Called with each new height of the header and the duration of the animation. */
  onPull?: (height: number, ms: number) => void;
  /** The element to move, if not the whole scroller. */
  moved?: RefObject<HTMLElement | null>;
}

const SPRING_MS = 220;

/** The resistance of the list, which grows with the distance. */
const STIFFNESS = 0.55;
const heightOf = (way: number, view: number) => view * (1 - 1 / ((way * STIFFNESS) / view + 1));
const wayTo = (height: number, view: number) => (view / STIFFNESS) * (1 / (1 - height / view) - 1);

/** A `ref` that keeps the element while another page covers this one, so that a refresh can end in the background. */
export const keepIn = (place: RefObject<HTMLDivElement | null>) => (element: HTMLDivElement | null) => {
  if (element) place.current = element;
};

/**
 * Moves a scroller down with the finger when it is at its top, and refreshes on release. The scroller moves as a
 * whole unless `moved` names a part of it.
 */
export function usePullToRefresh({ onRefresh, armAt, holdAt, onPull, moved }: Pull) {
  const [mode, setMode] = useState<RefreshMode>('idle');
  // Both are kept while another page covers this one, so that a refresh can end in the background.
  const scroller = useRef<HTMLDivElement | null>(null);
  const header = useRef<HTMLDivElement | null>(null);
  const pull = useRef({ from: 0, height: 0, mode });
  const rest = useRef(0);
  useEffect(() => () => clearTimeout(rest.current), []);

  const enter = (next: RefreshMode) => {
    pull.current.mode = next;
    setMode(next);
  };

  const viewHeight = () => scroller.current?.clientHeight ?? 1;

  const uncover = (height: number, ms = 0) => {
    pull.current.height = height;
    slide((moved ?? scroller).current, height ? `translateY(${height}px)` : '', ms);
    if (header.current) {
      const { style } = header.current;
      style.transition = ms ? `height ${ms}ms var(--ease-out)` : 'none';
      style.height = `${height}px`;
      style.setProperty('--pulled', String(Math.min(1, height / armAt)));
    }
    onPull?.(height, ms);
  };

  const springBack = (meanwhile: RefreshMode) => {
    enter(meanwhile);
    uncover(0, SPRING_MS);
    rest.current = window.setTimeout(() => enter('idle'), SPRING_MS);
  };

  const refresh = async () => {
    enter('refreshing');
    lightHaptic();
    uncover(holdAt, SPRING_MS);
    try {
      await onRefresh?.();
    } catch (error) {
      showErrorToast(error);
    }
    springBack('dismissing');
  };

  const grab = useGesture(
    {
      take: (move) => {
        const element = (moved ?? scroller).current;
        if (!onRefresh || !element || pull.current.mode === 'refreshing') return false;
        if (move.dy <= Math.abs(move.dx)) return false;
        clearTimeout(rest.current);
        pull.current.from = wayTo(placeOf(element).m42, viewHeight()) - move.dy;
        return true;
      },
      move: (move) => {
        const way = Math.max(0, pull.current.from + move.dy);
        uncover(heightOf(way, viewHeight()));
        const next = pull.current.height >= armAt ? 'armed' : 'pull';
        if (next === pull.current.mode) return;
        if (next === 'armed') lightHaptic();
        enter(next);
      },
      end: (_, cancelled) => {
        if (pull.current.mode === 'armed' && !cancelled) refresh();
        else springBack('pull');
      },
    },
    scroller,
  );

  return { mode, scroller, header, grab };
}
