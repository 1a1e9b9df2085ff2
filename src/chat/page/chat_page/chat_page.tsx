import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { ChatMessageList } from '../message_list/chat_message_list';
import type { ChatPageParams } from '../open_chat';
import { ChatHeader } from './chat_header';
import { ChatScreen } from './chat_screen';
import { PlainInput } from './plain_input';

export const ChatPage: PageView<ChatPageParams> = observer((params) => {
  const screen = useScreen((scope) => new ChatScreen(scope, params));
  const { chat, list, rows, blockedReason } = screen;
  useEffect(() => chat.appear(), [chat]);
  return (
    <div className="flex size-full flex-col">
      <main className="relative min-h-0 grow">
        <ChatMessageList list={list} rows={rows} top="calc(env(safe-area-inset-top, 0px) + 56px)" />
        <ChatHeader screen={screen} />
      </main>
      {blockedReason ? <ChatInputBlockedBar text={blockedReason} /> : <PlainInput screen={screen} />}
    </div>
  );
});

const ChatInputBlockedBar = ({ text }: { text: string }) => (
  <p className="shrink-0 border-t px-16 pt-13 pb-[calc(16px+env(safe-area-inset-bottom,0px))] text-center text-12 font-semibold text-secondary">
    {text}
  </p>
);
