import { useEffect, useRef } from 'react';
import { arch, LevelMotion } from './level_motion';
import type { VoiceRecorder } from './voice_recorder';

interface VoiceLevelBarProps {
  source: Pick<VoiceRecorder, 'level'>;
  bars: number;
  /** In pixels. */
  lowest: number;
  highest: number;
}

/** A level meter of the recording, in the text colour. */
export function VoiceLevelBar({ source, bars, lowest, highest }: VoiceLevelBarProps) {
  const row = useRef<HTMLSpanElement>(null);

  useEffect(() => {
    const motion = new LevelMotion(bars, source.level);
    const drawn = [...row.current!.children] as HTMLElement[];
    let last = performance.now();
    const draw = (now: number) => {
      motion.step(now - last, source.level);
      last = now;
      drawn.forEach((bar, index) => {
        const level = Math.max(motion.shown[index]!, arch(index, bars));
        bar.style.scale = `1 ${(lowest + (highest - lowest) * level) / highest}`;
      });
      frame = requestAnimationFrame(draw);
    };
    let frame = requestAnimationFrame(draw);
    return () => cancelAnimationFrame(frame);
  }, [source, bars, lowest, highest]);

  return (
    <span
      ref={row}
      aria-hidden="true"
      className="flex shrink-0 items-center gap-3"
      style={{ height: highest }}
    >
      {Array.from({ length: bars }, (_, index) => (
        <span
          key={index}
          className="h-full w-3 rounded-full bg-current"
          style={{ scale: `1 ${lowest / highest}` }}
        />
      ))}
    </span>
  );
}
