import { useState } from 'react';
import { TextInput } from '@/ui_kit/inputs/text_input';
import type { ChatScreen } from './chat_screen';

/** Stands in for the input bar. */
export const PlainInput = ({ screen }: { screen: ChatScreen }) => {
  const [text, setText] = useState('');
  const send = () => {
    if (!text.trim()) return;
    void screen.send(text);
    setText('');
  };
  return (
    <div className="mx-10 mb-16 flex min-h-44 rounded-22 border bg-surface px-16 text-15">
      <TextInput value={text} onChange={setText} onSubmit={send} placeholder="发消息…" />
    </div>
  );
};
