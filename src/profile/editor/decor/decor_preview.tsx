import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { memberConfig } from '@/member/centre/member_config';
import { ownPicture, type ProfileImageKind } from '@/people/own_profile';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { AnimatedOverlay, AvatarRing, GlowOrb } from '@/ui_kit/motion/lights';
import { brandColor } from '@/ui_kit/theme/palette';
import PersonIcon from '~icons/ic/round-person';
import './decor.css';
import type { DecorScreen } from './decor_screen';

const SPARKLES = [
  { size: 5, place: 'left-66 top-92', delay: 0 },
  { size: 5, place: 'right-74 top-76', delay: -588 },
  { size: 4, place: 'right-42 top-148', delay: -1155 },
  { size: 4, place: 'left-42 top-164', delay: -1596 },
];

/** A preview of the user's page with the selected decoration. */
export const DecorPreview = observer(({ screen }: { screen: DecorScreen }) => {
  const isCommunity = screen.current === 'momentsCover';
  return (
    <div className="relative size-full overflow-hidden bg-linear-to-br from-header-gradient-top to-page-background">
      <Cover kind={isCommunity ? 'momentsCover' : 'profileCardCover'} screen={screen} />
      <AnimatedOverlay period={4200} />
      {SPARKLES.map(({ size, place, delay }) => (
        <span
          key={place}
          className={`sparkle ${place}`}
          style={{ width: size, height: size, animationDelay: `${delay}ms` }}
        />
      ))}
      <GlowOrb color={brandColor} opacity={0.6} diameter={170} className="top-38 -left-54" />
      <GlowOrb color="#ff6b9d" opacity={0.5} diameter={138} className="top-92 -right-42" />
      <div className="absolute inset-0 [--shade:#00000014] dark:[--shade:#00000033] bg-linear-[var(--shade),transparent_46%,transparent_70%,color-mix(in_srgb,var(--color-page-background)_42%,transparent)_86%,var(--color-page-background)]" />
      <p className="absolute top-[calc(env(safe-area-inset-top,0px)+16px)] right-14 flex items-center gap-6 rounded-full border border-white/15 bg-black/32 px-10 py-5 text-10 font-extrabold tracking-[0.5px] text-white">
        <span className="live-dot size-7 rounded-full bg-[#fb7185] shadow-[0_0_7px_#fb718599]" />
        LIVE 预览
      </p>
      <div
        key={String(isCommunity)}
        className={`absolute inset-x-18 bottom-36 flex items-end gap-13 text-white transition duration-340 starting:opacity-0 ${
          isCommunity ? 'justify-end starting:-translate-x-1/3' : 'starting:translate-x-1/3'
        }`}
      >
        {isCommunity ? <CommunityLook screen={screen} /> : <CardLook screen={screen} />}
      </div>
    </div>
  );
});

/** Fades a new cover in over the previous one. */
const Cover = observer(({ screen, kind }: { screen: DecorScreen; kind: ProfileImageKind }) => {
  const url = screen.coverUrl;
  const [shown, setShown] = useState([url]);
  if (shown.at(-1) !== url) setShown([shown.at(-1), url]);
  return shown.map(
    (one) =>
      one && (
        <NetworkImageView
          key={one}
          {...ownPicture(screen.profile, kind, one)}
          className="absolute! inset-0 transition duration-340 ease-out starting:scale-108 starting:opacity-0 [&>img]:object-top"
        />
      ),
  );
});

const Avatar = observer(({ screen: { choice, profile } }: { screen: DecorScreen }) => (
  <AvatarRing size={88} active>
    <NetworkImageView
      key={choice.pictureOf('avatar').url}
      {...ownPicture(profile, 'avatar', choice.pictureOf('avatar').url)}
      placeholder={
        <span className="flex size-full items-center justify-center bg-accent-tint text-accent">
          <PersonIcon className="size-40" />
        </span>
      }
      className="new-avatar size-88"
    />
  </AvatarRing>
));

const CardLook = observer(({ screen }: { screen: DecorScreen }) => {
  const { nickname, userLevel = 1, vipLevel = 0 } = screen.profile ?? {};
  return (
    <>
      <Avatar screen={screen} />
      <div className="min-w-0 grow rounded-16 border border-white/17 bg-black/34 px-13 pt-10 pb-11">
        <p className="truncate text-[1.0625rem] font-black">{nickname || '未设置昵称'}</p>
        <div className="mt-7 flex items-center gap-7 text-10 font-extrabold">
          <span className="shrink-0 rounded-6 bg-white/18 px-7 py-2">Lv.{userLevel}</span>
          {vipLevel > 0 && (
            <span className="shrink-0 rounded-6 bg-[#b45309] px-7 py-2">
              {memberConfig.labelFor(vipLevel)}
            </span>
          )}
          <span className="truncate font-normal text-white/80">点选即换装</span>
        </div>
      </div>
    </>
  );
});

const CommunityLook = observer(({ screen }: { screen: DecorScreen }) => (
  <>
    <div className="min-w-0 pb-14 text-end [text-shadow:0_1px_8px_#000000a6]">
      <p className="truncate text-[1.125rem] font-bold">{screen.profile?.nickname || '未设置昵称'}</p>
      <p className="mt-4 text-12">社区封面预览</p>
    </div>
    <Avatar screen={screen} />
  </>
));
