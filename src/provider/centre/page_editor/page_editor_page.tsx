import { observer } from 'mobx-react-lite';
import { loadOwnDisplayInfo } from '@/core/session/current_user';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { Tappable } from '@/ui_kit/basics/tappable';
import { CoverBackButton, CoverPage, profileCoverHeight } from '@/ui_kit/cover_page';
import { UploadImageGrid } from '@/ui_kit/files/upload_image_grid';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { TextArea } from '@/ui_kit/inputs/text_area';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CheckIcon from '~icons/ic/round-check';
import { CoverPanel } from './cover_panel';
import { type PageEditorParams, PageEditorScreen } from './page_editor_screen';
import { PagePreview, PreviewCard, usePreview } from './page_preview';

export const ProviderPageEditorPage: PageView<PageEditorParams, boolean> = observer(({ close, ...page }) => {
  const screen = useScreen((scope) => new PageEditorScreen(scope, page));
  const preview = usePreview(screen.slideCount);
  const { nickname, avatar } = loadOwnDisplayInfo();
  const save = async () => {
    if (await screen.save()) close(true);
  };
  return (
    <div className="flex size-full flex-col">
      <div className="min-h-0 grow">
        <CoverPage
          cover={<PagePreview screen={screen} preview={preview} />}
          height={`calc(${profileCoverHeight()}px + env(safe-area-inset-top, 0px))`}
          overlap={56}
          title="编辑大神主页"
          bar={(isFilled) => <CoverBackButton isFilled={isFilled} />}
        >
          <div className="flex flex-col gap-16 px-16 pb-24">
            <PreviewCard
              name={nickname || page.profile.displayName}
              avatar={avatar}
              slideCount={screen.slideCount}
              preview={preview}
            />
            <section className="rounded-20 border bg-surface p-14">
              <DraftNotice draft={screen.draft} className="mb-14" />
              <Tabs screen={screen} />
              <div className="mt-14">
                <Panel screen={screen} />
              </div>
            </section>
          </div>
        </CoverPage>
      </div>
      <FootBar>
        <PrimaryActionButton icon={CheckIcon} label="保存并发布主页" onPressed={save} busy={screen.isBusy} />
      </FootBar>
    </div>
  );
});

const tabs = { cover: '宣传封面', images: '主页图片', announcement: '公告' } as const;

const Tabs = observer(({ screen }: { screen: PageEditorScreen }) => (
  <div role="tablist" className="flex gap-8">
    {(Object.keys(tabs) as (keyof typeof tabs)[]).map((tab) => {
      const isCurrent = tab === screen.tab;
      return (
        <Tappable
          key={tab}
          role="tab"
          aria-selected={isCurrent}
          onTap={() => screen.selectTab(tab)}
          quiet={isCurrent}
          className={`min-h-40 min-w-0 flex-1 rounded-12 border px-4 text-13 ${
            isCurrent
              ? 'border-transparent bg-accent font-extrabold text-on-accent'
              : 'font-semibold text-secondary'
          }`}
        >
          {tabs[tab]}
        </Tappable>
      );
    })}
  </div>
));

const Panel = observer(({ screen }: { screen: PageEditorScreen }) => {
  if (screen.tab === 'cover') return <CoverPanel screen={screen} />;
  if (screen.tab === 'images') {
    return <UploadImageGrid threeInRow pictures={screen.pictures} disabled={screen.draft.isSending} />;
  }
  return (
    <TextArea
      value={screen.announcement}
      onChange={screen.setAnnouncement}
      maxLength={30}
      minLines={3}
      maxLines={3}
      placeholder="例如：今晚 10 点前可接单"
      aria-label="公告"
      disabled={screen.draft.isSending}
    />
  );
});
