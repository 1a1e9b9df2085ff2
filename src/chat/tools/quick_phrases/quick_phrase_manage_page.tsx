import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import { SwipeActionGroup, SwipeActionRow } from '@/ui_kit/lists/swipe_actions';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import PhraseIcon from '~icons/ic/outline-quickreply';
import AddIcon from '~icons/ic/round-add';
import DeleteIcon from '~icons/ic/round-delete-outline';
import { PhrasePictures } from './phrase_pictures';
import type { QuickPhrase } from './quick_phrase';
import { QuickPhraseManageScreen } from './quick_phrase_manage_screen';
import { SortableRows } from './sortable_rows';

interface ManageParams {
  conversationKey: string;
  role: string;
}

export const QuickPhraseManagePage: PageView<ManageParams> = observer(({ conversationKey, role: first }) => {
  const screen = useScreen((scope) => new QuickPhraseManageScreen(scope, conversationKey, first));
  const { config, role } = screen;
  return (
    <PageFrame
      title="我的快捷语"
      actionLabel={role && '添加'}
      onAction={() => screen.edit()}
      className="flex flex-col"
    >
      {config && role && config.roles.length > 1 && (
        <ChipSelector
          className="mt-2 px-16"
          options={config.roles.map(({ roleType, label, personal }) => ({
            value: roleType,
            label,
            detail: personal.length ? String(personal.length) : undefined,
          }))}
          selected={role.roleType}
          onSelected={screen.chooseRole}
        />
      )}
      {role ? <OwnPhrases screen={screen} /> : <NoPhrases screen={screen} />}
    </PageFrame>
  );
});

const NoPhrases = observer(({ screen: { config, scope, load } }: { screen: QuickPhraseManageScreen }) =>
  config ? (
    <EmptyStateView icon={PhraseIcon} title="暂无快捷语" />
  ) : (
    <AwaitedView loadingText="加载快捷语" failure={scope.failure('phrases')} onRetry={load} />
  ),
);

const OwnPhrases = observer(({ screen }: { screen: QuickPhraseManageScreen }) => {
  const personal = screen.role?.personal ?? [];
  if (!personal.length) {
    return (
      <EmptyStateView
        icon={PhraseIcon}
        title="还没有添加快捷语"
        description="常用的话存成快捷语，聊天时点一下就能发出去"
        actionLabel="添加快捷语"
        actionIcon={AddIcon}
        onAction={() => screen.edit()}
      />
    );
  }
  return (
    <SwipeActionGroup>
      <div className="scroll-y min-h-0 grow px-16 pt-12 pb-[calc(16px+env(safe-area-inset-bottom,0px))]">
        <SortableRows rows={personal} keyOf={({ id }) => id} onSort={screen.sort}>
          {(phrase, handle) => <OwnPhrase screen={screen} phrase={phrase} handle={handle} />}
        </SortableRows>
        <p className="mt-14 text-center text-12 text-secondary">
          按住右侧把手拖动排序，左滑删除 · {personal.length}/{screen.config?.personalLimit}
        </p>
      </div>
    </SwipeActionGroup>
  );
});

interface OwnPhraseProps {
  screen: QuickPhraseManageScreen;
  phrase: QuickPhrase;
  handle: ReactNode;
}

const OwnPhrase = ({ screen, phrase, handle }: OwnPhraseProps) => (
  <div className="overflow-hidden rounded-14">
    <SwipeActionRow
      extentRatio={0.24}
      actions={[{ label: '删除', icon: DeleteIcon, color: '#f43f5e', onTap: () => screen.remove(phrase) }]}
    >
      <div className="flex">
        <Tappable
          press="tint"
          label={phrase.content.trim() ? undefined : '编辑图片快捷语'}
          onTap={() => screen.edit(phrase)}
          className="flex min-h-48 min-w-0 grow flex-col justify-center gap-8 py-12 ps-14 text-start text-14 leading-[1.4]"
        >
          {phrase.content.trim() && <span className="line-clamp-6 wrap-anywhere">{phrase.content}</span>}
          <PhrasePictures images={phrase.images} className="size-48" />
        </Tappable>
        {handle}
      </div>
    </SwipeActionRow>
  </div>
);
