import { observer } from 'mobx-react-lite';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { ToggleSwitch } from '@/ui_kit/basics/toggle_switch';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import AddPictureIcon from '~icons/ic/outline-add-a-photo';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { GroupAvatar } from '../group_marks';
import { CreateGroupScreen } from './create_group_screen';
import { MutualFriendPicker } from './friend_picker';

export const CreateGroupPage: PageView = observer(() => {
  const screen = useScreen((scope) => new CreateGroupScreen(scope));
  return (
    <PageFrame title="发起群聊" actionLabel={screen.submitLabel} onAction={screen.submit}>
      <MutualFriendPicker
        choice={screen.choice}
        emptyHint="互相关注的好友才能直接拉进群；也可以不选人，建好后把群号发给别人"
      >
        <div className="flex flex-col gap-12 px-16 pt-8 pb-4">
          <div className="flex items-center gap-12">
            <GroupAvatarPickerTile screen={screen} />
            <div className="min-w-0 flex-1">
              <SingleLineField
                value={screen.values.name}
                onChange={screen.type}
                maxLength={60}
                counter={false}
                placeholder="群名称（选填，不填按成员昵称生成）"
                aria-label="群名称"
              />
            </div>
          </div>
          <PublicGroupSection screen={screen} />
        </div>
      </MutualFriendPicker>
    </PageFrame>
  );
});

const GroupAvatarPickerTile = observer(({ screen }: { screen: CreateGroupScreen }) => {
  const { upload, isCreating } = screen;
  const { picture, isPublic, game } = screen.values;
  const content = () => {
    if (upload.progress !== undefined) {
      return <span className="text-11 font-bold text-accent">{upload.progressText || '选择中'}</span>;
    }
    if (picture) return <GroupAvatar id={`create:${picture.ossId}`} url={picture.url} size={52} />;
    if (isPublic && game) return <GameIcon game={game} size={52} radius={0} />;
    return (
      <span className="flex flex-col items-center gap-2 text-10 text-secondary">
        <AddPictureIcon className="size-20" />
        头像
      </span>
    );
  };
  return (
    <Tappable
      label="群头像"
      disabled={isCreating}
      onTap={screen.changePicture}
      className="flex size-52 shrink-0 items-center justify-center overflow-hidden rounded-[14.56px] bg-accent-tint"
    >
      {content()}
    </Tappable>
  );
});

const PublicGroupSection = observer(({ screen }: { screen: CreateGroupScreen }) => {
  const { isCreating } = screen;
  const { isPublic } = screen.values;
  return (
    <section className="overflow-hidden rounded-14 bg-surface">
      <div className="flex items-center gap-10 p-14">
        <div className="min-w-0 flex-1">
          <p className="text-14 font-bold">公开到社区群聊</p>
          <p className="mt-2 text-11 text-secondary">公开后会展示在首页「社区群聊」，其他人可申请加入</p>
        </div>
        <span data-testid="group-create-public-switch" className="flex">
          <ToggleSwitch
            label="公开到社区群聊"
            value={isPublic}
            enabled={!isCreating}
            onTap={screen.togglePublic}
          />
        </span>
      </div>
      {isPublic && <GameRow screen={screen} />}
    </section>
  );
});

const GameRow = observer(({ screen }: { screen: CreateGroupScreen }) => {
  const { isCreating, scope } = screen;
  const { game } = screen.values;
  const chosen = game ? (
    <>
      <GameIcon game={game} size={22} radius={6} />
      <span className="truncate">{game.name}</span>
    </>
  ) : (
    <span className="text-secondary">请选择</span>
  );
  return (
    <Tappable
      data-testid="group-create-public-game"
      disabled={isCreating}
      onTap={screen.chooseGame}
      press="tint"
      className="relative flex min-h-48 w-full items-center gap-6 px-14 text-13 before:absolute before:inset-x-14 before:top-0 before:border-t"
    >
      <span className="grow text-start text-14 font-bold">所属游戏</span>
      {scope.isBusy('games') ? <LoadingIndicator className="" dotSize={4} /> : chosen}
      <ChevronIcon className="size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
    </Tappable>
  );
});
