import { useEffect, useRef } from 'react';
import type { LocalFile } from '@/platform/files';
import { playSvga } from './play_svga';
import type { SvgaNews } from './svga_worker';

interface SvgaViewProps {
  file: LocalFile;
  /** Identifies the content of the file. */
  cacheKey: string;
  /** The maximum size of the animation in pixels. */
  room: { width: number; height: number };
  onNews: (news: SvgaNews) => void;
}

/** Plays an animation once. */
export const SvgaView = ({ file, cacheKey, room, onNews }: SvgaViewProps) => {
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a rotation of the screen must not restart the animation
  useEffect(() => {
    // A canvas can be transferred to a worker only once.
    const canvas = document.createElement('canvas');
    canvas.className = 'size-full object-contain';
    box.current!.append(canvas);
    const stop = playSvga({ file, key: cacheKey, canvas, room }, onNews);
    return () => {
      stop();
      canvas.remove();
    };
  }, [file, cacheKey]);
  return <div ref={box} className="size-full" />;
};
