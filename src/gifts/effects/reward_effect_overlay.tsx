import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { holdBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { EASE_IN } from '@/ui_kit/theme/easing';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import GiftIcon from '~icons/ic/round-card-giftcard';
import type { RewardEffect } from './reward_effect';
import { RewardEffectScreen } from './reward_effect_screen';
import { rewardEffects } from './reward_effects';
import { SvgaView } from './svga/svga_view';

/** The maximum height of an effect, as a fraction of the screen. */
const HEIGHT = 0.62;

/** Shows the current effect above all pages. A tap closes it. */
export const RewardEffectLayer = observer(() => {
  const { current, count } = rewardEffects;
  // The count restarts the effect if the same gift comes twice in a row.
  return current && <RewardEffectOverlay key={count} effect={current} onClose={rewardEffects.showNext} />;
});

interface RewardEffectOverlayProps {
  effect: RewardEffect;
  onClose: () => void;
}

const RewardEffectOverlay = observer(({ effect, onClose }: RewardEffectOverlayProps) => {
  const overlay = useRef<HTMLDivElement>(null);
  const fadeOut = () => {
    const motion = prefersReducedMotion()
      ? undefined
      : overlay.current?.animate([{}, { opacity: 0 }], { duration: 180, easing: EASE_IN, fill: 'forwards' });
    if (motion) motion.onfinish = onClose;
    else onClose();
  };
  const screen = useScreen((scope) => new RewardEffectScreen(scope, effect, fadeOut));
  const { aspect } = screen;
  return (
    <div
      ref={overlay}
      data-testid="reward-effect"
      className="absolute inset-0 flex touch-none flex-col items-center justify-center bg-black/42 transition-opacity duration-[260ms] select-none starting:opacity-0 motion-reduce:transition-none"
    >
      <Tappable label="关闭动效" className="absolute inset-0" onTap={screen.end} />
      <div className="pointer-events-none relative flex flex-col items-center gap-14 transition-[scale] duration-[260ms] starting:scale-92 motion-reduce:transition-none">
        <div
          className="transition-[width,height] motion-reduce:transition-none"
          style={{
            width: `min(100vw, ${100 * HEIGHT * aspect}dvh)`,
            height: `min(${100 * HEIGHT}dvh, ${100 / aspect}vw)`,
          }}
        >
          <EffectMedia effect={effect} screen={screen} />
        </div>
        <EffectCaption effect={effect} />
      </div>
    </div>
  );
});

const EffectMedia = observer(({ effect, screen }: { effect: RewardEffect; screen: RewardEffectScreen }) => {
  const { imageUrl, svgaUrl } = effect;
  const { file, isStill, follow } = screen;
  if (isStill) {
    return (
      <NetworkImageView
        url={imageUrl}
        namespace="gift_png"
        fit="contain"
        className="size-full"
        placeholder={
          <span className="flex size-full items-center justify-center text-accent/90">
            <GiftIcon className="size-88" />
          </span>
        }
      />
    );
  }
  if (file) {
    const room = { width: innerWidth, height: innerHeight * HEIGHT };
    return <SvgaView file={file} cacheKey={svgaUrl} room={room} onNews={follow} />;
  }
  return (
    <span className="flex size-full items-center justify-center">
      <LoadingIndicator spinning className="text-white" />
    </span>
  );
});

const EffectCaption = ({ effect }: { effect: RewardEffect }) => {
  const { title, senderName, subtitle } = effect;
  const headline = effect.headline || `${senderName && `${senderName} `}送出了 ${title}`;
  return (
    <div role="status" className="mx-24 rounded-16 bg-black/42 px-16 py-8 text-center text-white">
      <p className="text-15 font-extrabold">{headline}</p>
      {subtitle && <p className="mt-6 text-[0.78125rem] font-medium text-white/78">{subtitle}</p>}
    </div>
  );
};

holdBack(() => rewardEffects.current !== undefined);
