import { observer } from 'mobx-react-lite';
import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import RocketIcon from '~icons/ic/round-rocket-launch';
import { LoadingIndicator } from '../basics/loading_indicator';
import { useGesture } from '../gestures';
import { useScreen } from '../screen_model';
import { mediumHaptic } from '../theme/haptics';
import { prefersReducedMotion } from '../theme/motion_preference';

const THUMB = 52;
const INSET = 4;
/** The share of the track that confirms. */
const THRESHOLD = 0.72;

const WAVE_MS = 2600;
/** The share of each cycle in which the wave runs; then it pauses. */
const WAVE_SHARE = 0.78;
const WAVE_STEP = 0.72;

/** Characters that bounce one after another in a loop. */
function WavingText({ text }: { text: string }) {
  const row = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    if (prefersReducedMotion()) return;
    const way = ([...text].length - 1) * WAVE_STEP + 1;
    const at = (place: number) => (place / way) * WAVE_SHARE;
    for (const [index, letter] of [...(row.current?.children ?? [])].entries()) {
      const start = index * WAVE_STEP;
      const rest = { transform: 'none', easing: 'ease-in-out' };
      letter.animate?.(
        [
          rest,
          { ...rest, offset: at(start) },
          { transform: 'translateY(-5px) scale(1.035)', offset: at(start + 0.5), easing: 'ease-in-out' },
          { ...rest, offset: at(start + 1) },
          rest,
        ],
        { duration: WAVE_MS, iterations: Number.POSITIVE_INFINITY },
      );
    }
  }, [text]);
  return (
    <span ref={row} className="text-13 font-extrabold tracking-[0.4px] whitespace-pre-wrap text-secondary">
      {[...text].map((character, index) => (
        <span key={index} className="inline-block whitespace-pre">
          {character}
        </span>
      ))}
    </span>
  );
}

interface SlideToConfirmProps {
  /** The label on the track. */
  text: string;
  /** Returns whether the action succeeded. If not, the thumb moves back. */
  onConfirm: () => Promise<boolean>;
}

/** A thumb to drag to the right, for actions that must not happen by accident. */
export const SlideToConfirm = observer(({ text, onConfirm }: SlideToConfirmProps) => {
  const scope = useScreen((own) => own);
  const isBusy = scope.isBusy('confirm');
  const [progress, setProgress] = useState(0);
  const [isDragging, setIsDragging] = useState(false);
  const track = useRef<HTMLButtonElement>(null);
  const start = useRef(0);

  const confirm = async () => {
    if (isBusy) return;
    setProgress(1);
    mediumHaptic();
    const isDone = await scope.act('confirm', onConfirm);
    if (!isDone) setProgress(0);
  };
  const placeAt = (dx: number) => {
    const way = Math.max(0, (track.current?.clientWidth ?? 0) - THUMB - 2 * INSET);
    return way ? Math.min(1, Math.max(0, start.current + dx / way)) : 0;
  };
  const grab = useGesture(
    {
      take: ({ dx, dy }) => {
        if (isBusy || Math.abs(dx) < Math.abs(dy)) return false;
        start.current = progress;
        setIsDragging(true);
        return true;
      },
      move: ({ dx }) => setProgress(placeAt(dx)),
      end: ({ dx }) => {
        setIsDragging(false);
        if (placeAt(dx) >= THRESHOLD) confirm();
        else setProgress(0);
      },
    },
    track,
  );
  /** Clicks made with the keyboard or a screen reader have no detail. */
  const activate = (event: MouseEvent) => {
    if (event.detail === 0) confirm();
  };

  return (
    // biome-ignore lint/correctness/noRestrictedElements: taps must have no effect here
    <button
      ref={grab}
      type="button"
      aria-label={text}
      aria-description="向右滑动确认，也可使用辅助功能点击"
      aria-busy={isBusy}
      className="relative flex h-60 w-full touch-pan-y items-center justify-center overflow-hidden rounded-[18px] border bg-page-background"
      onClick={activate}
    >
      <span className="absolute inset-y-0 left-0 bg-brand-gradient" style={{ width: `${progress * 100}%` }} />
      <span
        className="relative px-58 text-center leading-[1.3] transition-opacity duration-120"
        style={{ opacity: isDragging || isBusy ? 0 : 1 - 1.6 * progress }}
      >
        <WavingText key={text} text={text} />
      </span>
      <span
        className={`absolute top-3 flex size-52 items-center justify-center rounded-[15px] bg-white text-brand shadow-[0_4px_12px] shadow-brand/25 ${
          isDragging ? '' : 'transition-[left] duration-220'
        }`}
        style={{ left: `calc(${INSET}px + ${progress} * max(0px, 100% - ${THUMB + 2 * INSET}px))` }}
      >
        {isBusy ? (
          <LoadingIndicator spinning className="text-[#ef4a83]" />
        ) : (
          <RocketIcon className="size-23" />
        )}
      </span>
    </button>
  );
});
