import { observer } from 'mobx-react-lite';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import CheckIcon from '~icons/ic/round-check';
import ChosenIcon from '~icons/ic/round-check-circle';
import NoneIcon from '~icons/ic/round-hide-image';
import ClearIcon from '~icons/ic/round-layers-clear';
import OpenIcon from '~icons/ic/round-radio-button-unchecked';
import DefaultIcon from '~icons/ic/round-wallpaper';
import { ChatBackgroundScreen } from './chat_background_screen';

export const ChatBackgroundPage: PageView<{ conversationKey: string }> = observer(({ conversationKey }) => {
  const screen = useScreen((scope) => new ChatBackgroundScreen(scope, conversationKey));
  const { mode, globalUrl, isPickingGlobal } = screen;
  return (
    <PageFrame
      title="聊天背景"
      className="scroll-y px-16 pt-8 pb-[calc(24px+env(safe-area-inset-bottom,0px))]"
    >
      <div className="flex flex-col gap-10">
        <OptionTile
          icon={DefaultIcon}
          title="跟随默认"
          subtitle={globalUrl ? '使用全局聊天背景' : '默认背景（当前未设置）'}
          isChosen={mode === 'inherit'}
          onTap={screen.followDefault}
        />
        <OptionTile
          icon={NoneIcon}
          title="无背景"
          subtitle="本会话不显示背景图"
          isChosen={mode === 'none'}
          onTap={screen.showNone}
        />
        {globalUrl && (
          <OptionTile
            icon={ClearIcon}
            title="清除全局背景"
            subtitle="跟随默认的会话都会回到无背景"
            isChosen={false}
            onTap={screen.clearGlobal}
          />
        )}
      </div>
      <div className="mt-18 mb-8 flex items-center justify-between">
        <h2 className="text-15 font-extrabold">预设背景</h2>
        <TextLinkButton
          label={isPickingGlobal ? '取消' : '设为全局默认'}
          onTap={screen.toggleGlobal}
          className="tap py-3 text-13 text-accent"
        />
      </div>
      {isPickingGlobal && <p className="mb-10 text-12 text-secondary">选中的图将作为所有会话的默认背景</p>}
      <Presets screen={screen} />
    </PageFrame>
  );
});

const Presets = observer(({ screen }: { screen: ChatBackgroundScreen }) => {
  const { scope, presets, load } = screen;
  if (scope.isBusy('presets')) return <LoadingView size={56} caption="加载聊天背景" />;
  const message = scope.failure('presets');
  if (message) {
    return buildLoadFailureView({ compact: true, title: '聊天背景加载失败', message, onRetry: load });
  }
  if (!presets.length) {
    return <p className="py-24 text-center text-13 text-secondary">后台还没有配置预设背景</p>;
  }
  return (
    <div className="grid grid-cols-3 gap-10">
      {presets.map((preset, index) => {
        const isChosen = screen.isChosen(preset);
        return (
          <Tappable
            key={preset.url}
            label={`背景 ${index + 1}`}
            aria-pressed={isChosen}
            onTap={() => screen.choose(preset)}
            className={`relative aspect-9/16 overflow-hidden rounded-14 ${isChosen ? 'border-2 border-accent' : 'border'}`}
          >
            <NetworkImageView
              url={preset.url}
              namespace="chat_background_preset"
              placeholder={<span className="block size-full bg-surface" />}
              className="size-full"
            />
            {isChosen && (
              <span className="absolute top-6 right-6 flex size-20 items-center justify-center rounded-full bg-accent text-white">
                <CheckIcon className="size-14" />
              </span>
            )}
          </Tappable>
        );
      })}
    </div>
  );
});

interface OptionTileProps {
  icon: Icon;
  title: string;
  subtitle: string;
  isChosen: boolean;
  onTap: () => void;
}

const OptionTile = ({ icon: Drawing, title, subtitle, isChosen, onTap }: OptionTileProps) => {
  const State = isChosen ? ChosenIcon : OpenIcon;
  return (
    <Tappable
      aria-pressed={isChosen}
      onTap={onTap}
      className={`flex items-center gap-12 rounded-16 bg-surface p-14 text-start inset-ring ${
        isChosen ? 'inset-ring-[1.5px] inset-ring-accent' : 'inset-ring-border'
      }`}
    >
      <Drawing className="size-22 shrink-0 text-accent" />
      <span className="min-w-0 grow">
        <span className="block text-14 font-bold">{title}</span>
        <span className="mt-2 block text-12 text-secondary">{subtitle}</span>
      </span>
      <State className={`size-20 shrink-0 ${isChosen ? 'text-accent' : 'text-tertiary'}`} />
    </Tappable>
  );
};
