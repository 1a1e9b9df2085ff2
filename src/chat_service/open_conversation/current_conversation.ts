import { observable } from 'mobx';

/** The visible chats, topmost last: a quick reply sheet can cover another chat. */
const shown = observable.array<{ id: string }>([], { deep: false });

let openLists = 0;

/** The conversation on screen, for which there are no alerts. */
export const currentConversation = {
  get id(): string | undefined {
    return shown.at(-1)?.id;
  },

  /** Call while a conversation is visible. Returns a function that ends this. */
  show(id: string): () => void {
    const entry = { id };
    shown.push(entry);
    return () => void shown.remove(entry);
  },

  /** Whether the conversation list is visible, where new messages appear anyway. */
  get isListShown() {
    return openLists > 0;
  },

  showList(): () => void {
    openLists++;
    return () => void openLists--;
  },
};
