/*
 * Shows entrance, counting, loading and light effects together, with active and inactive forms of
 * the shimmer and the ring next to each other. A single counter replays part of the page: the
 * staggered blocks and the counting number take it as their key and are mounted anew, whereas the
 * line around the number stays mounted and receives it as a trigger. The remaining effects do not
 * depend on the counter and carry on through a replay.
 */
import { useState } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { CountUpText } from '@/ui_kit/motion/count_up_text';
import { DeferredContent } from '@/ui_kit/motion/deferred_content';
import { FadeRiseIn, StaggeredEntrance } from '@/ui_kit/motion/entrance';
import { AnimatedOverlay, AvatarRing, GlowOrb, ShimmerMask } from '@/ui_kit/motion/lights';
import { LottieAnimation } from '@/ui_kit/motion/lottie_animation';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import HeadsetIcon from '~icons/ic/round-headset-mic';
import PersonIcon from '~icons/ic/round-person';

/**
 * Fills its parent through size-full, so the ring around it decides the diameter and only the icon
 * has a fixed size.
 */
const Avatar = () => (
  <div className="flex size-full items-center justify-center bg-accent-tint text-accent">
    <PersonIcon className="size-40" />
  </div>
);

/**
 * Delays grow by 70 per block, giving 0, 70, 140 and 210, so the blocks enter one after another.
 * The text is the key and must be unique within the list.
 */
const Sections = () =>
  ['第一块', '第二块', '第三块', '第四块'].map((text, index) => (
    <StaggeredEntrance key={text} delay={index * 70} className="rounded-16 bg-surface p-14">
      {text}
    </StaggeredEntrance>
  ));

export default function Motion() {
  // Starts at 0 while the heading shows round + 1, so the first view reads as number 1 and one tap
  // makes it 2.
  const [round, setRound] = useState(0);
  // CountUpText needs its own key because its parent FadeRiseIn is not remounted; without it the
  // number would keep its state across rounds. Its format function rounds to whole numbers, so
  // values on the way to 1268 show no decimals. The overlay and the orbs sit in containers that
  // are relative and clip overflow, which keeps absolutely placed light inside the rounded box.
  return (
    <div className="flex flex-col gap-20 p-16">
      <PrimaryActionButton label="再来一次" onPressed={() => setRound(round + 1)} />
      <Sections key={round} />
      <FadeRiseIn trigger={round} className="text-22 font-black">
        第 {round + 1} 次 ·{' '}
        <CountUpText key={round} value={1268} format={(value) => value.toFixed(0)} delay={240} />
      </FadeRiseIn>
      <DeferredContent placeholder="等页面停稳">页面已停稳</DeferredContent>
      <div className="flex items-center gap-12">
        <SkeletonBlock className="size-76 rounded-full" />
        <div className="flex flex-col gap-8">
          <SkeletonBlock className="h-18 w-150 rounded-12" />
          <SkeletonBlock className="h-16 w-105 rounded-12" />
        </div>
      </div>
      <div className="flex items-center gap-16 text-accent">
        <ShimmerMask size={48} active>
          <HeadsetIcon className="size-48" />
        </ShimmerMask>
        <ShimmerMask size={48} active={false}>
          <HeadsetIcon className="size-48" />
        </ShimmerMask>
        <AvatarRing size={88} active>
          <Avatar />
        </AvatarRing>
        <AvatarRing size={88} active={false}>
          <Avatar />
        </AvatarRing>
      </div>
      <div className="relative flex h-46 items-center justify-center overflow-hidden rounded-14 bg-brand-gradient font-black text-white">
        立即下单
        <AnimatedOverlay />
      </div>
      <div className="relative h-180 overflow-hidden rounded-16 bg-[#1a0e36]">
        <GlowOrb color="#ec4899" diameter={160} opacity={0.55} blur={28} className="top-12 -left-40" />
        <GlowOrb color="#9b8aff" diameter={170} phase={0.375} className="top-12 -right-12" />
      </div>
      <LottieAnimation src="/assets/lottie/notifications.json" className="size-48" />
    </div>
  );
}
