import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { visibleCharacters } from '@/ui_kit/inputs/text_entry';
import { ReorderableTileGrid } from '@/ui_kit/lists/reorderable_tile_grid';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import AddIcon from '~icons/ic/round-add-photo-alternate';
import InfoIcon from '~icons/ic/round-error-outline';
import PictureIcon from '~icons/ic/round-photo-library';
import VideoIcon from '~icons/ic/round-videocam';
import { RestrictionNotice } from '../feed/restriction_notice';
import type { ComposerMedia } from './composer_media';
import { ComposerScreen, LONGEST_TEXT } from './composer_screen';
import { MediaTile } from './media_tile';

/** The form for a new moment. Closes with its id. */
export const MomentComposer: PageView<object, string> = observer(({ close }) => {
  const screen = useScreen((scope) => new ComposerScreen(scope));
  const { restriction, blockReason } = screen;
  const publish = async () => {
    const id = await screen.publish();
    if (id !== undefined) close(id);
  };
  return (
    <PageFrame
      title="发布动态"
      className="scroll-y px-16 pt-4 pb-[calc(env(safe-area-inset-bottom,0px)+20px)]"
      action={<PublishButton screen={screen} onTap={publish} />}
    >
      {restriction && (
        <RestrictionNotice
          title="当前被限制发布动态"
          lines={[
            ...(restriction.reason ? [`限制理由：${restriction.reason}`] : []),
            '账号其他功能不受影响，可在消息 → 平台通知中查看详情',
          ]}
          className="mb-16"
        />
      )}
      <DraftNotice draft={screen.draft} className="mb-14" />
      <GameSection screen={screen} />
      <TextArea
        aria-label="内容"
        value={screen.text}
        onChange={screen.write}
        placeholder="分享你的对局心得、开黑日常…"
        maxLength={LONGEST_TEXT}
        split={visibleCharacters}
        minLines={4}
        maxLines={8}
        disabled={screen.isPublishing}
        className="mt-18 bg-surface!"
      />
      <MediaSection screen={screen} />
      {blockReason && (
        <p className="mt-18 flex items-center gap-6 text-12 text-secondary">
          <InfoIcon className="size-15 shrink-0 text-accent" />
          {blockReason}
        </p>
      )}
    </PageFrame>
  );
});

interface SectionProps {
  screen: ComposerScreen;
}

const PublishButton = observer(({ screen, onTap }: SectionProps & { onTap: () => void }) => {
  const { canPublish, isPublishing, media } = screen;
  return (
    <div className="flex items-center gap-8">
      {isPublishing && media.length > 0 && (
        <span className="text-11 text-tertiary tabular-nums">
          上传中 {media.filter(({ isUploaded }) => isUploaded).length}/{media.length}
        </span>
      )}
      <Tappable
        label="发布"
        disabled={!canPublish}
        onTap={onTap}
        className={`tap flex min-h-34 min-w-64 items-center justify-center rounded-full px-14 text-13 font-extrabold ${
          canPublish || isPublishing
            ? 'bg-linear-135 from-brand via-[#a855f7] via-52% to-[#06b6d4] text-white'
            : 'border bg-surface text-tertiary'
        }`}
      >
        {isPublishing ? <LoadingIndicator className="text-white" dotSize={4} /> : '发布'}
      </Tappable>
    </div>
  );
});

const showWhole = (chip: Element | null) => chip?.scrollIntoView({ block: 'nearest', inline: 'center' });

const GameSection = observer(({ screen }: SectionProps) => {
  const { games, gameId, chooseGame, loadGames, scope } = screen;
  const choices = () => {
    if (!games.length && scope.isBusy('games')) return <LoadingIndicator />;
    if (!games.length) {
      return (
        <p className="flex items-center gap-12 text-12 text-secondary">
          游戏目录加载失败
          <Tappable className="tap font-extrabold text-accent" onTap={loadGames}>
            重试
          </Tappable>
        </p>
      );
    }
    return games.map((game) => (
      <Tappable
        key={game.id}
        ref={game.id === gameId ? showWhole : undefined}
        aria-pressed={game.id === gameId}
        quiet={game.id === gameId}
        onTap={() => chooseGame(game.id)}
        style={{ '--tone': game.themeColor } as CSSProperties}
        className={`flex h-44 shrink-0 items-center gap-8 rounded-12 border px-10 text-13 ${
          game.id === gameId ? 'border-(--tone) bg-(--tone)/16 font-bold text-tone' : 'bg-surface font-medium'
        }`}
      >
        <GameIcon game={game} size={22} radius={7} />
        {game.name}
      </Tappable>
    ));
  };
  return (
    <section aria-label="游戏分类">
      <h2 className="mb-10 flex items-center gap-8 text-14 font-extrabold">
        游戏分类
        <span className="rounded-4 bg-[#f43f5e]/12 px-5 py-1 text-10 font-bold text-danger">必选</span>
      </h2>
      <div className="no-scrollbar -mx-16 flex min-h-44 items-center gap-8 overflow-x-auto px-16">
        {choices()}
      </div>
    </section>
  );
});

interface AddButtonProps {
  icon: Icon;
  label: string;
  active: boolean;
  onTap?: () => void;
}

const AddButton = ({ icon: Drawing, label, active, onTap }: AddButtonProps): ReactNode => (
  <Tappable
    onTap={onTap}
    className={`tap flex min-h-38 items-center gap-6 rounded-full border px-14 text-13 font-bold ${
      active ? 'border-accent bg-accent/12 text-accent' : 'bg-surface text-secondary'
    } ${onTap ? '' : 'opacity-45'}`}
  >
    <Drawing className="size-17" />
    {label}
  </Tappable>
);

const MediaSection = observer(({ screen }: SectionProps) => {
  const { media, video, pictureCount, roomForPictures, isPreparing, isPublishing } = screen;
  const isIdle = !isPreparing && !isPublishing;
  return (
    <section aria-label="图片和视频" className="mt-18">
      <div className="mb-14 flex items-center gap-10">
        <AddButton
          icon={PictureIcon}
          label={pictureCount ? `图片 ${pictureCount}` : '图片'}
          active={pictureCount > 0}
          onTap={isIdle && roomForPictures ? screen.pickPictures : undefined}
        />
        <AddButton
          icon={VideoIcon}
          label={video ? '视频 1' : '视频'}
          active={video !== undefined}
          onTap={isIdle && !media.length ? screen.pickVideo : undefined}
        />
        {media.length > 0 && (
          <Tappable
            onTap={isIdle ? screen.clearMedia : undefined}
            className="tap ms-auto min-h-38 text-12 font-bold text-secondary disabled:opacity-45"
          >
            清空
          </Tappable>
        )}
      </div>
      {media.length > 0 && (
        <ReorderableTileGrid<ComposerMedia>
          items={media}
          keyOf={({ id }) => id}
          itemBuilder={(item, index) => <MediaTile item={item} position={index + 1} screen={screen} />}
          onReorder={screen.setMedia}
          reorderEnabled={!isPublishing}
          trailingTile={
            roomForPictures > 0 &&
            !isPublishing && (
              <Tappable
                label="添加图片"
                onTap={isPreparing ? undefined : screen.pickPictures}
                className="flex size-full items-center justify-center rounded-12 border bg-surface text-tertiary disabled:opacity-45"
              >
                <AddIcon className="size-30" />
              </Tappable>
            )
          }
        />
      )}
    </section>
  );
});
