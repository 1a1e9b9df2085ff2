import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef } from 'react';
import CheckIcon from '~icons/ic/round-check-circle';
import ErrorIcon from '~icons/ic/round-error';
import InfoIcon from '~icons/ic/round-info';
import WarningIcon from '~icons/ic/round-warning';
import { EASE_IN, EASE_OUT } from '../theme/easing';
import type { Icon } from '../theme/icon';
import { prefersReducedMotion } from '../theme/motion_preference';
import { type Toast, type ToastTone, toasts } from './toasts';

const TONES: Record<ToastTone, { icon: Icon; style: string }> = {
  info: { icon: InfoIcon, style: 'text-accent border-accent/24' },
  success: { icon: CheckIcon, style: 'text-success border-success/24' },
  warning: { icon: WarningIcon, style: 'text-warning border-warning/24' },
  error: { icon: ErrorIcon, style: 'text-danger border-danger/24' },
};

const ABOVE = { opacity: 0, transform: 'translateY(-24px)' };

const ToastCard = ({ toast, isLeaving }: { toast: Toast; isLeaving: boolean }) => {
  const card = useRef<HTMLDivElement>(null);
  const { icon: Drawing, style } = TONES[toast.tone];

  useLayoutEffect(() => {
    const still = !card.current?.animate || prefersReducedMotion();
    if (!isLeaving) {
      if (!still) card.current?.animate([ABOVE, {}], { duration: 180, easing: EASE_OUT });
      return;
    }
    if (still) {
      toasts.gone(toast);
      return;
    }
    const motion = card.current?.animate([{}, ABOVE], {
      duration: 240,
      easing: EASE_IN,
      fill: 'forwards',
    });
    if (motion) motion.onfinish = () => toasts.gone(toast);
  }, [toast, isLeaving]);

  return (
    <div
      ref={card}
      data-testid="toast"
      className={`flex w-full max-w-360 items-center gap-10 rounded-[15px] border bg-surface/96 backdrop-blur-md px-16 py-12 shadow-[0_10px_24px_#00000029] ${style}`}
    >
      <Drawing className="shrink-0 text-19" />
      <p className="min-w-0 text-13 leading-[1.35] font-semibold break-words text-primary">{toast.text}</p>
    </div>
  );
};

/**
 * Mounted once, above everything else. Screen readers only announce changes in a region that already exists.
 */
export const ToastHost = observer(() => {
  const { current, isLeaving } = toasts;
  return (
    <div
      role="status"
      className="pointer-events-none absolute inset-x-20 top-[calc(env(safe-area-inset-top,0px)+14px)] flex justify-center"
    >
      {current && <ToastCard key={current.id} toast={current} isLeaving={isLeaving} />}
    </div>
  );
});
