import { observer } from 'mobx-react-lite';
import { ServiceTagRow } from '@/games/service_marks';
import { GlassIconButton, GlassSurface } from '@/ui_kit/basics/glass';
import { Tappable } from '@/ui_kit/basics/tappable';
import { OfficialBadge, PresenceChip } from '@/ui_kit/chips/account_marks';
import { back } from '@/ui_kit/navigation';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import MoreIcon from '~icons/ic/round-more-horiz';
import { ConversationPicture } from '../../conversations/conversation_avatar';
import type { ChatScreen } from './chat_screen';
import type { PeerState } from './peer_state';

/** Floats over the messages. */
export const ChatHeader = observer(({ screen }: { screen: ChatScreen }) => (
  <div className="flex min-h-56 items-center justify-between gap-12 px-12">
    <GlassIconButton label="返回" icon={BackIcon} onTap={back} size={44} iconSize={18} />
    <Partner screen={screen} />
    {screen.peer?.isOfficial ? (
      <span className="w-44 shrink-0" />
    ) : (
      <GlassIconButton label="更多" icon={MoreIcon} onTap={screen.openSettings} size={44} iconSize={20} />
    )}
  </div>
));

/** The other person or the group. */
const Partner = observer(({ screen }: { screen: ChatScreen }) => {
  const { name, avatar, group, peer, chat } = screen;
  return (
    <GlassSurface blur={18} className="min-w-0 rounded-full">
      <Tappable
        onTap={peer?.isOfficial ? undefined : screen.openPartner}
        className="flex min-h-44 max-w-full items-center gap-8 py-3 ps-7 pe-16 text-start"
      >
        <ConversationPicture conversation={{ id: chat.id, name, avatar }} size={30} />
        <span className="min-w-0">
          <h1
            className={`truncate text-[0.90625rem] leading-[1.25] font-extrabold ${peer?.isOfficial ? 'text-danger' : ''}`}
          >
            {name}
          </h1>
          {chat.typing.isShown ? (
            <SecondLine text="对方正在输入…" />
          ) : (
            <>
              {group?.subtitle && <SecondLine text={group.subtitle} />}
              {peer && <PeerLine peer={peer} />}
            </>
          )}
        </span>
      </Tappable>
    </GlassSurface>
  );
});

const SecondLine = ({ text }: { text: string }) => (
  <p className="truncate text-11 leading-[1.2] font-semibold text-secondary">{text}</p>
);

const PeerLine = observer(({ peer }: { peer: PeerState }) => (
  <span className="flex min-w-0 items-center gap-6 empty:hidden">
    {(peer.isOfficial || peer.relation?.official) && (
      <OfficialBadge label="官方账号" iconSize={13} textSize={11} />
    )}
    <PresenceChip status={peer.presence} />
    <ServiceTagRow compact serviceTypes={peer.services} />
  </span>
));
