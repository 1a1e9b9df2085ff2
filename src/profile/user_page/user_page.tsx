import { observer } from 'mobx-react-lite';
import { memberConfig } from '@/member/centre/member_config';
import { LevelBadge } from '@/member/growth/level_badge';
import { CardCover } from '@/people/card_cover';
import { imageCatalogue, presetPicture } from '@/people/image_catalogue';
import { presence } from '@/people/presence';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { InfoRow, SectionCard, SettingsRow, SwitchRow } from '@/ui_kit/basics/detail_rows';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { FoldedText } from '@/ui_kit/basics/folded_text';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { OfficialBadge, PresenceChip } from '@/ui_kit/chips/account_marks';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { CoverBackButton, CoverPage } from '@/ui_kit/cover_page';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import BlockIcon from '~icons/ic/round-block';
import AgeIcon from '~icons/ic/round-cake';
import RelationIcon from '~icons/ic/round-diversity-3';
import PostsIcon from '~icons/ic/round-dynamic-feed';
import ReportIcon from '~icons/ic/round-flag';
import MuteIcon from '~icons/ic/round-notifications-off';
import PlaceIcon from '~icons/ic/round-place';
import OnlineIcon from '~icons/ic/round-sensors';
import { UserPageScreen } from './user_page_screen';

/** In pixels. Half of the avatar overlaps the cover. */
const OVERLAP = 88;
const coverHeight = () => Math.min(Math.max(screen.height * 0.3, 180), 260);

interface UserPageParams {
  userId: string;
  /** What the previous page knows about the user. Shown while loading. */
  known?: UserProfile;
}

export const UserProfileCardPage: PageView<UserPageParams> = observer(({ userId, known }) => {
  const model = useScreen((scope) => new UserPageScreen(scope, userId, known));
  const { user, scope } = model;
  if (!user) {
    return (
      <PageFrame title="">
        <AwaitedView loadingText="加载用户资料" failure={scope.failure('user')} onRetry={model.load} />
      </PageFrame>
    );
  }
  return (
    <CoverPage
      height={coverHeight()}
      overlap={OVERLAP}
      cover={<UserCover model={model} user={user} />}
      title={userDisplayName(user)}
      bar={(isFilled) => <CoverBackButton isFilled={isFilled} />}
    >
      <div className="flex flex-col gap-14 px-16 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
        <Identity model={model} user={user} />
        <Actions model={model} user={user} />
        <Tags model={model} user={user} />
        {!model.isOwn && <Facts user={user} />}
        <Menu model={model} user={user} />
      </div>
    </CoverPage>
  );
});

interface PartProps {
  model: UserPageScreen;
  user: UserProfile;
}

const UserCover = observer(({ model, user: { id, profileCardCover } }: PartProps) => {
  const own = { url: profileCardCover, namespace: 'social_profile_card_cover', cacheKey: `user:${id}:cover` };
  // Until the profile is complete, it is unknown whether the user has chosen a cover.
  const preset = model.isWhole && imageCatalogue.defaultCoverOf(id);
  const picture = preset ? presetPicture('profileCardCover', preset) : undefined;
  return <CardCover picture={profileCardCover ? own : picture} />;
});

const Identity = observer(({ model, user }: PartProps) => {
  const name = userDisplayName(user);
  return (
    <header className="flex flex-col items-center text-center">
      <span className="rounded-full border-3 border-surface bg-surface shadow-[0_7px_16px_#00000024] dark:shadow-[0_7px_16px_#00000047]">
        <InitialAvatar id={user.imUserId} name={name} url={user.avatar} size={88} />
      </span>
      <h1 className="mt-10 line-clamp-2 text-22 font-black wrap-anywhere">{name}</h1>
      <div className="mt-6 flex flex-wrap items-center justify-center gap-8">
        {model.isOfficial && <OfficialBadge label="官方账号" iconSize={14} textSize={12} />}
        <PrettyIdBadge
          prettyId={user.username}
          isPretty={user.isPremiumId}
          level={user.premiumLevel}
          size="small"
        />
      </div>
      {user.bio && (
        <p className="mt-8 text-13 leading-normal whitespace-pre-line text-secondary wrap-anywhere">
          <FoldedText text={user.bio} />
        </p>
      )}
      {model.isWhole ? (
        <UserTagChips user={user} />
      ) : (
        <SkeletonBlock className="mt-10 h-26 w-160 rounded-full" />
      )}
    </header>
  );
});

const FactChip = ({ icon: Drawing, text }: { icon: Icon; text: string }) => (
  <span className="flex items-center gap-4 rounded-full border bg-surface px-9 py-5 text-12 leading-none font-semibold text-secondary">
    <Drawing className="size-13" />
    {text}
  </span>
);

/** The user's level, age and place. */
const UserTagChips = observer(({ user }: { user: UserProfile }) => {
  const { userLevel = 1, age = 0, province, city } = user;
  return (
    <div className="mt-10 flex flex-wrap justify-center gap-8">
      <LevelBadge level={userLevel} title={memberConfig.titleForLevel(userLevel)} />
      {age > 0 && <FactChip icon={AgeIcon} text={`${age} 岁`} />}
      <FactChip icon={PlaceIcon} text={[province, city].filter(Boolean).join(' ') || '未知'} />
    </div>
  );
});

const Actions = observer(({ model, user }: PartProps) => {
  if (model.isOwn) return <PrimaryActionButton label={model.postsTitle} onPressed={model.openPosts} />;
  return (
    <div className="grid grid-cols-2 gap-12">
      <PrimaryActionButton
        label={user.following ? '已关注' : '关注'}
        primary={!user.following}
        busy={model.scope.isBusy('follow')}
        onPressed={model.toggleFollow}
      />
      <PrimaryActionButton label="私信" primary={user.following} onPressed={model.openChat} />
    </div>
  );
});

const Tags = observer(({ model, user: { profileTags } }: PartProps) => (
  <section className="rounded-16 bg-surface p-15">
    <h2 className="text-13 font-bold text-secondary">{model.isOwn ? '我的标签' : 'TA 的标签'}</h2>
    <div className="mt-10 flex flex-wrap gap-8">
      {profileTags.map((tag) => (
        <span key={tag} className="rounded-full bg-accent-tint px-11 py-5 text-12 font-semibold text-accent">
          {tag}
        </span>
      ))}
      {!profileTags.length && <NoTags model={model} />}
    </div>
  </section>
));

const NoTags = observer(({ model }: { model: UserPageScreen }) => {
  if (model.isWhole) return <p className="text-13 text-secondary">暂未设置标签</p>;
  if (model.scope.failure('user')) return <RetryPill onRetry={model.reload} />;
  return <SkeletonBlock className="h-26 w-120 rounded-full" />;
});

function relationText({ blocked, mutual, followedBy, following }: UserProfile) {
  if (blocked) return '已拉黑';
  if (mutual) return '互相关注';
  if (followedBy) return '关注了你';
  return following ? '已关注' : '暂无关系';
}

const Facts = observer(({ user }: { user: UserProfile }) => {
  const online = user.mutual && presence.presenceLabel(user.imUserId);
  return (
    <SectionCard>
      <InfoRow icon={RelationIcon} label="关系" value={relationText(user)} />
      {online && <InfoRow icon={OnlineIcon} label="在线状态" value={<PresenceChip status={online} />} />}
    </SectionCard>
  );
});

const Menu = observer(({ model, user }: PartProps) => {
  const posts = <SettingsRow icon={PostsIcon} label={model.postsTitle} onTap={model.openPosts} />;
  if (model.isOwn) return <SectionCard>{posts}</SectionCard>;
  return (
    <SectionCard>
      {posts}
      <SwitchRow
        icon={MuteIcon}
        label="消息免打扰"
        value={model.isMuted}
        busy={model.scope.isBusy('mute')}
        onTap={model.toggleMuted}
      />
      <SettingsRow
        icon={BlockIcon}
        label={user.blocked ? '移出黑名单' : '加入黑名单'}
        destructive={!user.blocked}
        onTap={model.toggleBlocked}
      />
      <SettingsRow icon={ReportIcon} label="举报违规" destructive onTap={model.report} />
    </SectionCard>
  );
});
