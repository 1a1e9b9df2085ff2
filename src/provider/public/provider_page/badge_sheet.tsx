/*
 * Opens a sheet that explains one badge, with its icon turning as it appears. The turn is
 * calculated once as a list of keyframes when the module loads, and is played by a wrapper around
 * the icon when that is mounted.
 */
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { EASE_OUT } from '@/ui_kit/theme/easing';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import BadgeIcon from '~icons/ic/round-workspace-premium';

export interface ExplainedBadge {
  name: string;
  description: string;
  color: string;
  iconUrl?: string;
}

/** Explains a badge. */
export const showBadgeSheet = (badge: ExplainedBadge) =>
  showContentSheet({ title: '', heightFactor: 0.62, body: () => <BadgeExplanation {...badge} /> });

/**
 * The colour is set twice: as the inherited text colour and as the variable --tone. The
 * description overrides it with the normal text colour.
 */
const BadgeExplanation = ({ name, description, color, iconUrl }: ExplainedBadge) => (
  <div className="flex flex-col items-center pb-4" style={{ color, '--tone': color } as CSSProperties}>
    <SpinningIn>
      <NetworkImageView
        url={iconUrl}
        namespace="public_provider_badge"
        fit="contain"
        className="size-96"
        placeholder={<BadgeIcon className="m-12 size-72" />}
      />
    </SpinningIn>
    <h3 className="mt-10 text-center text-16 font-bold text-tone wrap-anywhere">{name}</h3>
    <p className="mt-18 w-full rounded-16 bg-page-background px-14 py-12 text-14 leading-[1.72] whitespace-pre-line text-primary wrap-anywhere">
      {description}
    </p>
  </div>
);

/**
 * Two turns in 36 steps make 20 degrees a step. The scale follows a cosine, so it needs many
 * samples; a few keyframes would flatten it into straight lines.
 */
const STEPS = 36;
const TURNS = 2;

/** Two turns around the vertical axis. The icon grows when it faces the viewer. */
const spin = Array.from({ length: STEPS + 1 }, (_, step) => {
  const share = step / STEPS;
  const angle = share * TURNS * 2 * Math.PI;
  // Step 0 gives 1.06. Step 9 is half a turn, again flat to the viewer, and gives 1.06 * 0.985 =
  // 1.0441. The last gives 1.06 * 0.94 = 0.9964, close to the natural size the element returns to
  // afterwards.
  const scale = (0.94 + 0.12 * Math.abs(Math.cos(angle))) * (1 - 0.06 * share);
  return { transform: `perspective(625px) rotateY(${angle}rad) scale(${scale})` };
});

function SpinningIn({ children }: { children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null);
  // A layout effect starts the animation before the browser paints, so the icon is not seen at
  // rest first. Where element.animate does not exist, the icon simply stays still.
  useLayoutEffect(() => {
    if (prefersReducedMotion()) return;
    element.current?.animate?.(spin, { duration: 1800, easing: EASE_OUT });
  }, []);
  return <div ref={element}>{children}</div>;
}
