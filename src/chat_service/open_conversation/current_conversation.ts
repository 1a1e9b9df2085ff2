import { observable } from 'mobx';

/** The chats that are open to the user's eyes, the newest last: a quick answer lies over the chat behind it. */
const shown = observable.array<{ id: string }>([], { deep: false });

let openLists = 0;

/** The conversation on the screen, so that nothing alerts to what the user sees anyway. */
export const currentConversation = {
  get id(): string | undefined {
    return shown.at(-1)?.id;
  },

  /** For whoever shows a conversation, for as long as it is to be seen. Gives its end. */
  show(id: string): () => void {
    const entry = { id };
    shown.push(entry);
    return () => void shown.remove(entry);
  },

  /** The list of chats is open, where every new message shows. */
  get isListShown() {
    return openLists > 0;
  },

  showList(): () => void {
    openLists++;
    return () => void openLists--;
  },
};
