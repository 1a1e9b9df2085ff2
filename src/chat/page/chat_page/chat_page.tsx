import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { ChatPageParams } from '@/chat_service/open_chat';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { ChatBackground } from '../../tools/backgrounds/chat_background';
import { QuickPhrasePanel } from '../../tools/quick_phrases/quick_phrase_panel';
import { ChatInputBlockedBar } from '../input/blocked_bar';
import { ChatInputBar } from '../input/chat_input_bar';
import { ChatMessageList } from '../message_list/chat_message_list';
import { ConsultBannerStrip } from '../order_talk/consult_banner_strip';
import { OrderTalk } from '../order_talk/order_talk';
import { ChatHeader } from './chat_header';
import { ChatScreen } from './chat_screen';
import { PinnedNoticeBar } from './pinned_notice_bar';

/** The bars above the messages. */
const HEADER = 'env(safe-area-inset-top, 0px) + 56px';
const NOTICE = '46px';

export const ChatPage: PageView<ChatPageParams> = observer((params) => {
  const screen = useScreen((scope) => new ChatScreen(scope, params));
  const { chat, input, list, rows, blockedReason, group } = screen;
  const talk = useScreen((scope) => new OrderTalk(scope, () => buyerIn(screen)));
  useEffect(() => chat.appear(), [chat]);
  const notice = group?.notice.text;
  return (
    <div className="relative isolate flex size-full flex-col">
      <ChatBackground conversationId={chat.id} />
      <main className="relative min-h-0 grow" onClickCapture={input.panels.close}>
        <header className="absolute inset-x-0 top-0 z-1 pt-safe">
          <ChatHeader screen={screen} />
          {notice && (
            <PinnedNoticeBar text={notice} onOpen={group.notice.open} onDismiss={group.notice.dismiss} />
          )}
        </header>
        <ChatMessageList list={list} rows={rows} top={`calc(${HEADER}${notice ? ` + ${NOTICE}` : ''})`} />
      </main>
      <div className="shrink-0 bg-page-background">
        {talk.summary && <ConsultBannerStrip text={talk.summary} onTap={talk.openConsult} />}
        {blockedReason ? (
          <ChatInputBlockedBar text={blockedReason} isRefused={!!group} />
        ) : (
          <ChatInputBar
            input={input}
            name={screen.name}
            tools={talk.tools}
            phrasePanel={
              <QuickPhrasePanel conversationId={chat.id} onSend={input.sendPhrase} onFill={input.fill} />
            }
          />
        )}
      </div>
    </div>
  );
});

/** Groups and official accounts have no buyer. */
const buyerIn = ({ chat, peer, name, avatar, input }: ChatScreen) => ({
  buyerImUserId: peer && !peer.isOfficial ? chat.target.targetId : '',
  name,
  avatar,
  closePanels: input.panels.close,
});
