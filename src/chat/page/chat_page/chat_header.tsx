import { observer } from 'mobx-react-lite';
import { GlassIconButton, GlassSurface } from '@/ui_kit/basics/glass';
import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { back } from '@/ui_kit/navigation';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import MoreIcon from '~icons/ic/round-more-horiz';
import type { ChatScreen } from './chat_screen';

/** Floats over the messages. */
export const ChatHeader = observer(({ screen, onMore }: { screen: ChatScreen; onMore?: () => void }) => (
  <header className="pointer-events-none absolute inset-x-0 top-0 z-1 pt-safe *:pointer-events-auto">
    <div className="flex h-56 items-center justify-between gap-12 px-12">
      <GlassIconButton label="返回" icon={BackIcon} onTap={back} size={44} iconSize={18} />
      <Identity screen={screen} />
      {onMore ? (
        <GlassIconButton label="更多" icon={MoreIcon} onTap={onMore} size={44} iconSize={20} />
      ) : (
        <span className="w-44 shrink-0" />
      )}
    </div>
  </header>
));

const Identity = observer(({ screen }: { screen: ChatScreen }) => {
  const { conversation, group } = screen;
  const { id, type, name, avatar } = conversation;
  return (
    <GlassSurface blur={18} className="min-w-0 rounded-full">
      <Tappable
        onTap={screen.openProfile}
        className="flex h-44 max-w-full items-center gap-8 ps-7 pe-16 text-start"
      >
        <InitialAvatar
          id={id}
          name={name}
          url={avatar}
          size={30}
          radius={type === 'group' ? 10 : undefined}
        />
        <span className="min-w-0">
          <h1 className="truncate text-[0.90625rem] leading-[1.25] font-extrabold">{name}</h1>
          {group?.subtitle && (
            <p className="truncate text-11 leading-[1.2] font-semibold text-secondary">{group.subtitle}</p>
          )}
        </span>
      </Tappable>
    </GlassSurface>
  );
});
