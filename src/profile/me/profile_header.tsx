import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { memberConfig } from '@/member/centre/member_config';
import { LevelBadge } from '@/member/growth/level_badge';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { push } from '@/ui_kit/navigation';
import ChevronIcon from '~icons/ic/round-chevron-right';
import FemaleIcon from '~icons/ic/round-female';
import MaleIcon from '~icons/ic/round-male';
import VerifiedIcon from '~icons/ic/round-verified';
import { presetPicture } from '../image_catalogue';
import { type OwnProfile, ownPicture, type ProfileGender } from '../own_profile';
import type { MeScreen } from './me_screen';

/** The user's own cover, or the one that his number picks; faded into the page below it. */
export const MeCover = observer(({ screen }: { screen: MeScreen }) => {
  const { profile, defaultCover } = screen;
  const look = 'size-full [&>img]:object-top';
  return (
    <>
      {profile?.pictures.profileCardCover.url ? (
        <NetworkImageView {...ownPicture(profile, 'profileCardCover')} className={look} />
      ) : (
        defaultCover && (
          <NetworkImageView {...presetPicture('profileCardCover', defaultCover)} className={look} />
        )
      )}
      <div className="absolute inset-0 bg-[linear-gradient(rgb(0_0_0/0.08),transparent_50%,color-mix(in_srgb,var(--color-page-background)_38%,transparent)_84%,var(--color-page-background))] dark:bg-[linear-gradient(rgb(0_0_0/0.2),transparent_50%,color-mix(in_srgb,var(--color-page-background)_55%,transparent)_78%,var(--color-page-background))]" />
    </>
  );
});

const SAMPLE_AVATAR = '/assets/mock/avatars/user.png';

/** Who the user is. All of it leads to the editor, but for the mark of a provider. */
export const ProfileHeader = observer(({ screen }: { screen: MeScreen }) => {
  const { profile, isProvider } = screen;
  const name = profile ? profile.nickname || '未设置昵称' : '小陈';
  const vipLevel = profile ? profile.vipLevel : 2;
  const level = profile?.userLevel ?? 1;
  return (
    <header className="relative flex items-center gap-14 pb-16">
      <Tappable
        label="编辑资料"
        onTap={() => push(pages.profileEditor)}
        press="none"
        className="peer absolute -inset-x-16 inset-y-0"
      />
      <div className="pointer-events-none flex min-w-0 grow items-center gap-14 transition-opacity peer-active:opacity-60">
        <ProfileAvatar profile={profile} />
        <div className="min-w-0 grow [text-shadow:0_0_6px_var(--color-page-background),0_0_14px_var(--color-page-background)]">
          <div className="flex items-center gap-8">
            <h1 className="-m-10 truncate p-10 text-19 font-black">{name}</h1>
            <GenderMark sex={profile?.sex} />
            {vipLevel > 0 && <VipBadge label={memberConfig.labelFor(vipLevel)} />}
            {isProvider && <ProviderBadge onTap={screen.provider && screen.openOwnProviderPage} />}
          </div>
          <div className="mt-4 flex flex-wrap items-center gap-6">
            <span className="flex rounded-6 [text-shadow:none] bg-surface/60 dark:bg-transparent">
              <PrettyIdBadge
                prettyId={profile?.username || profile?.id || ''}
                isPretty={profile?.isPremiumId ?? false}
                level={profile?.premiumLevel}
              />
            </span>
            <LevelBadge level={level} title={memberConfig.titleForLevel(level)} compact />
          </div>
          <ProfileTags tags={profile ? profile.tags : ['稳打野', '夜猫子']} />
        </div>
        <ChevronIcon className="size-20 shrink-0 text-secondary rtl:-scale-x-100" />
      </div>
    </header>
  );
});

const ProfileAvatar = ({ profile }: { profile: OwnProfile | undefined }) => {
  const placeholder = profile ? (
    <span className="flex size-full items-center justify-center bg-accent-tint text-[1.5625rem] font-black text-accent">
      {firstLetter(profile.nickname, '友')}
    </span>
  ) : (
    <img src={SAMPLE_AVATAR} alt="" className="size-full object-cover" />
  );
  return (
    <span className="size-76 shrink-0 overflow-hidden rounded-full border-3 border-surface bg-surface shadow-[0_7px_16px_#00000024] dark:shadow-[0_7px_16px_#00000047]">
      {profile ? (
        <NetworkImageView
          {...ownPicture(profile, 'avatar')}
          placeholder={placeholder}
          className="size-full rounded-full"
        />
      ) : (
        placeholder
      )}
    </span>
  );
};

export const GenderMark = ({ sex }: { sex: ProfileGender | undefined }) => {
  if (sex === 'male') return <MaleIcon aria-label="男" className="size-16 shrink-0 text-info" />;
  if (sex === 'female') return <FemaleIcon aria-label="女" className="size-16 shrink-0 text-companion" />;
  return null;
};

const VipBadge = ({ label }: { label: string }) => (
  <span className="shrink-0 rounded-full bg-[#b45309] px-6 py-2 text-[0.5625rem] leading-[1.3] font-bold text-white [text-shadow:none]">
    {label}
  </span>
);

const ProviderBadge = ({ onTap }: { onTap?: () => void }) => (
  <Tappable
    label="我的大神主页"
    onTap={onTap}
    className="tap pointer-events-auto flex shrink-0 items-center gap-2 rounded-6 bg-brand py-2 ps-6 pe-7 text-10 font-extrabold text-white [text-shadow:none]"
  >
    <VerifiedIcon className="size-11" />
    大神
  </Tappable>
);

const ProfileTags = ({ tags }: { tags: readonly string[] }) => (
  <ul className="mt-6 flex flex-wrap gap-6 empty:hidden">
    {tags.map((tag) => (
      <li
        key={tag}
        className="rounded-full bg-surface/70 px-8 py-2 text-10 text-secondary [text-shadow:none] dark:bg-white/8"
      >
        {tag}
      </li>
    ))}
  </ul>
);
