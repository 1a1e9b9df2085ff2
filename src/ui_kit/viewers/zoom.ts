import { useCallback, useRef, type WheelEvent } from 'react';
import { type Move, useGesture } from '../gestures';

const MAX_SCALE = 4;
const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

interface ZoomOptions {
  /** For cropping: one finger can move the content even at its initial size. */
  isCrop?: boolean;
}

/** The visible part of the content, as fractions of its size. */
export interface SeenPart {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Pinch to zoom, and drag to move, within a frame that the content always fills. It starts centred. */
export function useZoom({ isCrop = false }: ZoomOptions = {}) {
  const frame = useRef<HTMLDivElement | null>(null);
  const content = useRef<HTMLDivElement | null>(null);
  const view = useRef({ x: 0, y: 0, scale: 1 });
  const last = useRef<Move>(undefined);

  const show = useCallback((x: number, y: number, wanted: number) => {
    if (!frame.current || !content.current) return;
    const { clientWidth, clientHeight } = frame.current;
    const { offsetWidth, offsetHeight, style } = content.current;
    const scale = clamp(wanted, 1, MAX_SCALE);
    view.current = {
      x: clamp(x, clientWidth - offsetWidth * scale, 0),
      y: clamp(y, clientHeight - offsetHeight * scale, 0),
      scale,
    };
    style.transformOrigin = '0 0';
    style.transform = `translate(${view.current.x}px, ${view.current.y}px) scale(${scale})`;
  }, []);

  const reset = useCallback(() => {
    if (!frame.current || !content.current) return;
    const x = (frame.current.clientWidth - content.current.offsetWidth) / 2;
    const y = (frame.current.clientHeight - content.current.offsetHeight) / 2;
    show(x, y, 1);
  }, [show]);

  /** Scales around a point, and moves the content by (dx, dy). */
  const zoomAt = (point: { x: number; y: number }, factor: number, dx = 0, dy = 0) => {
    const box = frame.current!.getBoundingClientRect();
    const { x, y, scale } = view.current;
    const possible = clamp(scale * factor, 1, MAX_SCALE) / scale;
    const [toX, toY] = [point.x - box.left, point.y - box.top];
    show(toX - (toX - dx - x) * possible, toY - (toY - dy - y) * possible, scale * possible);
  };

  /** At an edge, the finger may swipe to the next picture instead. */
  const canMove = ({ dx, dy }: Move) => {
    const { x, scale } = view.current;
    if (scale === 1 && !isCrop) return false;
    if (isCrop || Math.abs(dy) > Math.abs(dx)) return true;
    const furthest = frame.current!.clientWidth - content.current!.offsetWidth * scale;
    return dx > 0 ? x < 0 : x > furthest;
  };

  const grab = useGesture(
    {
      take: (move) => {
        last.current = move;
        return move.fingers > 1 || canMove(move);
      },
      move: (move) => {
        const before = last.current ?? move;
        zoomAt(move, move.scale / before.scale, move.dx - before.dx, move.dy - before.dy);
        last.current = move;
      },
    },
    frame,
  );

  // A new frame size, for example after rotating the phone, resets the zoom.
  const attach = useCallback(
    (element: HTMLDivElement) => {
      const release = grab(element);
      const sizes = new ResizeObserver(reset);
      sizes.observe(element);
      return () => {
        sizes.disconnect();
        release();
      };
    },
    [grab, reset],
  );

  const seen = (): SeenPart => {
    const { x, y, scale } = view.current;
    const width = content.current!.offsetWidth * scale;
    const height = content.current!.offsetHeight * scale;
    return {
      left: -x / width,
      top: -y / height,
      width: frame.current!.clientWidth / width,
      height: frame.current!.clientHeight / height,
    };
  };

  const onWheel = (event: WheelEvent) => {
    if (event.deltaY) zoomAt({ x: event.clientX, y: event.clientY }, Math.exp(-event.deltaY / 400));
  };

  return { frame, content, attach, onWheel, reset, seen };
}
