import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { memberConfig } from '@/member/centre/member_config';
import { LevelBadge } from '@/member/growth/level_badge';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { push } from '@/ui_kit/navigation';
import ChevronIcon from '~icons/ic/round-chevron-right';
import VerifiedIcon from '~icons/ic/round-verified';
import { GenderMark, OwnAvatar } from '../own_pictures';
import type { MeScreen } from './me_screen';

/** The user's name, avatar and badges. A tap opens the editor, except on the provider badge. */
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
        <OwnAvatar profile={profile} size={76} />
        <div className="min-w-0 grow [text-shadow:0_0_6px_var(--color-page-background),0_0_14px_var(--color-page-background)]">
          <div className="flex flex-wrap items-center gap-x-8 gap-y-4">
            {/* Padding for the text shadow. */}
            <h1 className="-m-10 max-w-[calc(100%+20px)] truncate p-10 text-19 font-black">{name}</h1>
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

const VipBadge = ({ label }: { label: string }) => (
  <span className="shrink-0 rounded-full bg-[#b45309] px-6 py-2 text-[0.5625rem] leading-[1.3] font-bold text-white [text-shadow:none]">
    {label}
  </span>
);

const ProviderBadge = ({ onTap }: { onTap?: () => void }) => (
  <Tappable
    label="我的大神主页"
    onTap={onTap}
    className="tap pointer-events-auto flex shrink-0 items-center gap-2 rounded-6 bg-brand-gradient py-2 ps-6 pe-7 text-10 font-extrabold text-white [text-shadow:none]"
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
