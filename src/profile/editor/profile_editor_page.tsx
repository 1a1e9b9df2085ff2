import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import { CoverBackButton, CoverPage, profileCoverHeight } from '@/ui_kit/cover_page';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { glideTo } from '@/ui_kit/lists/glide';
import { type PageView, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CoverIcon from '~icons/ic/outline-image';
import CameraIcon from '~icons/ic/round-photo-camera';
import { OwnAvatar, OwnCover } from '../own_pictures';
import { CompletionCard } from './completion_card';
import { BasicSection, BioSection, TagsSection } from './fields';
import { type CompletionItem, genderLabels, ProfileEditorScreen } from './profile_editor_screen';

/** In pixels. How far the avatar overlaps the cover. */
const OVERLAP = 48;

export const ProfileEditorPage: PageView = observer(({ close }) => {
  const screen = useScreen((scope) => new ProfileEditorScreen(scope, close));
  const scroller = useRef<HTMLDivElement>(null);
  const nickname = useRef<HTMLInputElement>(null);
  useBack(screen.draft.isChanged ? screen.leave : undefined);

  /** Focuses the field before scrolling: phones open the keyboard only directly after a tap. */
  const fillNickname = () => {
    const { current: list } = scroller;
    const { current: field } = nickname;
    if (!list || !field) return;
    field.focus({ preventScroll: true });
    const way = field.getBoundingClientRect().top - list.getBoundingClientRect().top;
    glideTo(list, list.scrollTop + way - list.clientHeight * 0.3, 220);
  };
  const complete: Record<CompletionItem, () => unknown> = {
    nickname: fillNickname,
    avatar: screen.chooseAvatar,
    gender: screen.chooseGender,
    birthday: screen.chooseBirthday,
  };

  if (screen.isLoading) return <LoadingView caption="加载资料" />;
  return (
    <div className="flex size-full flex-col">
      <div className="min-h-0 grow">
        <CoverPage
          cover={<OwnCover profile={screen.profile} />}
          height={profileCoverHeight()}
          overlap={OVERLAP}
          title="编辑资料"
          bar={(isFilled) => <CoverBackButton isFilled={isFilled} onTap={screen.leave} />}
          ref={scroller}
        >
          <div className="relative flex flex-col gap-12 px-16 pb-24">
            <EditorHeader screen={screen} />
            <DraftNotice draft={screen.draft} />
            <CompletionCard screen={screen} onComplete={(item) => complete[item]()} />
            <fieldset disabled={screen.isSaving} className="contents">
              <BasicSection screen={screen} nickname={nickname} />
              <BioSection screen={screen} />
              <TagsSection screen={screen} />
            </fieldset>
          </div>
        </CoverPage>
      </div>
      <FootBar>
        <GradientPrimaryButton label="保存" onPressed={screen.save} busy={screen.isSaving} flat />
      </FootBar>
    </div>
  );
});

/** Shows the name and bio while they are being typed. */
const EditorHeader = observer(({ screen }: { screen: ProfileEditorScreen }) => {
  const { nickname, bio, sex } = screen.written;
  return (
    <header className="flex items-end gap-14 pb-8">
      <Tappable label="更换头像" onTap={screen.chooseAvatar} className="relative shrink-0">
        <OwnAvatar profile={screen.profile} name={nickname.trim()} size={96} />
        <span className="absolute right-2 bottom-2 flex size-28 items-center justify-center rounded-full border-3 border-surface bg-accent text-on-accent">
          <CameraIcon className="size-14" />
        </span>
      </Tappable>
      <div className="min-w-0 grow">
        <div className="flex items-center gap-6">
          <h1 className="truncate text-19 font-black">{nickname.trim() || '未设置昵称'}</h1>
          {sex !== 'secret' && (
            <TonePill
              label={genderLabels[sex]}
              tone={sex === 'male' ? 'var(--color-info)' : 'var(--color-companion)'}
              className="text-11"
            />
          )}
        </div>
        <div className="mt-4 flex items-start gap-10">
          <p className="line-clamp-2 min-w-0 grow text-12 leading-[1.4] wrap-anywhere text-secondary">
            {bio.trim() || '描述一下现在的自己…'}
          </p>
          <Tappable
            onTap={screen.chooseCovers}
            className="tap flex shrink-0 items-center gap-4 rounded-full border bg-surface px-10 py-5 text-11 font-bold text-accent"
          >
            <CoverIcon className="size-14" />
            更换封面
          </Tappable>
        </div>
      </div>
    </header>
  );
});
