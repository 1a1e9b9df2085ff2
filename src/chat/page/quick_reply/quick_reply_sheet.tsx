import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { openChatPage } from '@/chat_service/open_chat';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import type { PageView } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import { useScreen } from '@/ui_kit/screen_model';
import { ConversationPicture } from '../../conversations/conversation_avatar';
import { ChatInputBlockedBar } from '../input/blocked_bar';
import { ChatInputBar } from '../input/chat_input_bar';
import { ChatMessageList } from '../message_list/chat_message_list';
import { QuickReplyScreen } from './quick_reply_screen';

export const QuickReplySheet: PageView<{ conversation: ChatConversation }> = observer(
  ({ conversation, close }) => {
    const { chat, list, rows, input, group, peer } = useScreen(
      (scope) => new QuickReplyScreen(scope, conversation),
    );
    const { id, name } = conversation;
    const restriction = (group ?? peer)?.restriction;
    useEffect(() => chat.appear(), [chat]);
    const enter = () => {
      // The page below adopts the draft before the sheet has closed.
      input.composer.save();
      close();
      void openChatPage({ conversationId: id });
    };
    return (
      <SheetFrame
        title={name}
        subtitle={group?.subtitle}
        leading={<ConversationPicture conversation={conversation} size={34} />}
        actions={<PillButton label="进入会话" onTap={enter} />}
        showClose={false}
        heightFactor={0.92}
        flush
        closesOnShortPull
      >
        <div
          className="flex h-[92dvh] min-h-0 shrink flex-col bg-page-background"
          // The text is kept as a draft, so a tap outside may close the sheet.
          onInput={(event) => event.stopPropagation()}
        >
          <div className="relative min-h-0 grow" onPointerUp={input.panels.close}>
            <ChatMessageList list={list} rows={rows} top="0px" />
          </div>
          {restriction ? (
            <ChatInputBlockedBar text={restriction} isRefused={!!group} />
          ) : (
            <ChatInputBar input={input} name={name} />
          )}
        </div>
      </SheetFrame>
    );
  },
);
