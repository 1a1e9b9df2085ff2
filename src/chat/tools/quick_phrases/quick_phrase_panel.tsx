import { observer } from 'mobx-react-lite';
import { EmptyStateView, RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import { useHold } from '@/ui_kit/gestures';
import { useScreen } from '@/ui_kit/screen_model';
import { guardTaps } from '@/ui_kit/tap_guard';
import PhraseIcon from '~icons/ic/outline-quickreply';
import AddIcon from '~icons/ic/round-add';
import ManageIcon from '~icons/ic/round-edit-note';
import FillIcon from '~icons/ic/round-north-west';
import { PhrasePictures } from './phrase_pictures';
import type { PhraseFilter } from './phrase_store';
import type { QuickPhrase, QuickPhraseConfig, QuickPhraseRole } from './quick_phrase';
import { type PhraseActions, QuickPhraseScreen } from './quick_phrase_screen';

interface PanelProps extends PhraseActions {
  conversationId: string;
}

/** The quick phrases for the open chat. A tap sends one. */
export const QuickPhrasePanel = observer(({ conversationId, ...actions }: PanelProps) => {
  const screen = useScreen((scope) => new QuickPhraseScreen(scope, conversationId, actions));
  const { config, role, scope } = screen;
  if (!config) {
    return (
      <div className="flex h-full items-center justify-center">
        {scope.failure('phrases') ? <RetryPill onRetry={screen.load} /> : <LoadingIndicator />}
      </div>
    );
  }
  if (!role) return <EmptyStateView compact icon={PhraseIcon} title="暂无快捷语" />;
  return (
    <div className="flex h-full flex-col">
      <div className="flex h-44 shrink-0 items-center gap-12">
        <RoleTabs screen={screen} roles={config.roles} shown={role} />
        <Tappable
          onTap={screen.manage}
          className="tap flex h-28 shrink-0 items-center gap-4 rounded-full bg-accent-tint px-10 text-12 font-bold text-accent"
        >
          <ManageIcon className="size-14" />
          管理
        </Tappable>
      </div>
      <ChipSelector
        key={role.roleType}
        compact
        options={filtersOf(role, config)}
        selected={screen.filter}
        onSelected={screen.chooseFilter}
      />
      <PhraseList key={`${role.roleType} ${screen.filter}`} screen={screen} role={role} />
    </div>
  );
});

const filtersOf = ({ personal, categories }: QuickPhraseRole, { personalLimit }: QuickPhraseConfig) => [
  { value: '' as PhraseFilter, label: '全部' },
  { value: '#mine' as PhraseFilter, label: '我的', detail: `${personal.length}/${personalLimit}` },
  ...categories.map((label) => ({ value: `c:${label}` as PhraseFilter, label })),
];

interface RoleTabsProps {
  screen: QuickPhraseScreen;
  roles: readonly QuickPhraseRole[];
  shown: QuickPhraseRole;
}

const RoleTabs = ({ screen, roles, shown }: RoleTabsProps) =>
  roles.length < 2 ? (
    <h2 className="grow text-15 font-extrabold">快捷语</h2>
  ) : (
    <div className="no-scrollbar flex h-full min-w-0 grow gap-18 overflow-x-auto">
      {roles.map(({ roleType, label }) => {
        const isShown = roleType === shown.roleType;
        return (
          <Tappable
            key={roleType}
            aria-pressed={isShown}
            quiet={isShown}
            onTap={() => screen.chooseRole(roleType)}
            className={`flex min-w-36 shrink-0 flex-col items-center justify-center gap-4 ${
              isShown ? 'text-15 font-extrabold text-primary' : 'text-14 font-semibold text-secondary'
            }`}
          >
            {label}
            <span
              className={`h-3 rounded-full bg-brand-gradient transition-[width] duration-160 ${isShown ? 'w-16' : 'w-0'}`}
            />
          </Tappable>
        );
      })}
    </div>
  );

const PhraseList = observer(({ screen, role }: { screen: QuickPhraseScreen; role: QuickPhraseRole }) => {
  const { filter, personal, platform } = screen;
  if (!personal.length && !platform.length) {
    const isOwn = filter === '#mine' || !role.platform.length;
    return (
      <EmptyStateView
        compact
        icon={PhraseIcon}
        title={isOwn ? '还没有自己的快捷语' : '这个分类下暂无快捷语'}
        actionLabel={isOwn ? '添加我的快捷语' : undefined}
        actionIcon={AddIcon}
        onAction={screen.manage}
      />
    );
  }
  return (
    <div className="no-scrollbar mt-10 flex min-h-0 grow flex-col gap-10 overflow-y-auto overscroll-contain pb-10">
      {personal.length > 0 && (
        <PhraseSection
          screen={screen}
          title={!filter && platform.length ? '我的' : undefined}
          phrases={personal}
        />
      )}
      {!filter && !role.personal.length && (
        <Tappable
          onTap={screen.manage}
          className="flex min-h-44 shrink-0 items-center justify-center gap-4 rounded-14 bg-surface text-13 font-bold text-accent"
        >
          <AddIcon className="size-16" />
          添加我的快捷语
        </Tappable>
      )}
      {platform.length > 0 && (
        <PhraseSection screen={screen} title={filter ? undefined : '平台'} phrases={platform} />
      )}
    </div>
  );
});

interface SectionProps {
  screen: QuickPhraseScreen;
  title: string | undefined;
  phrases: readonly QuickPhrase[];
}

const PhraseSection = ({ screen, title, phrases }: SectionProps) => (
  <section className="shrink-0">
    {title && <h3 className="mb-6 text-11 font-bold text-secondary">{title}</h3>}
    <div className="overflow-hidden rounded-14 bg-surface">
      {phrases.map((phrase, index) => (
        <div key={phrase.id} className="relative flex items-center">
          {index > 0 && <span className="absolute start-14 end-0 top-0 border-t" />}
          <PhraseRow screen={screen} phrase={phrase} />
        </div>
      ))}
    </div>
  </section>
);

const PhraseRow = observer(({ screen, phrase }: { screen: QuickPhraseScreen; phrase: QuickPhrase }) => {
  const hasText = phrase.content.trim() !== '';
  const hold = useHold<HTMLButtonElement>(() => screen.fill(phrase));
  return (
    <>
      <Tappable
        ref={hasText ? hold : undefined}
        press="tint"
        label={hasText ? undefined : '发送图片'}
        onTap={() => {
          // A double tap would send it twice.
          guardTaps();
          screen.send(phrase);
        }}
        className="flex min-h-44 min-w-0 grow flex-col justify-center gap-6 py-10 ps-14 pe-4 text-start text-14 leading-[1.4]"
      >
        {hasText && <span className="line-clamp-4 wrap-anywhere">{screen.preview(phrase)}</span>}
        <PhrasePictures images={phrase.images} className="size-40" />
      </Tappable>
      {hasText && (
        <Tappable
          label="填入输入框"
          onTap={() => screen.fill(phrase)}
          className="flex w-44 shrink-0 items-center justify-center self-stretch text-tertiary"
        >
          {screen.isSending(phrase) ? (
            <LoadingIndicator spinning ringSize={18} strokeWidth={2} />
          ) : (
            <FillIcon className="size-18" />
          )}
        </Tappable>
      )}
    </>
  );
});
