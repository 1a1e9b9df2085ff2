import { makeAutoObservable } from 'mobx';
import { onSessionCleared } from '@/core/session/session_events';
import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, type JsonObject, textOf } from '@/core/values/readers';

/** Follows the default of all chats, has no picture, or one of its own. */
type ChatBackgroundMode = 'inherit' | 'none' | 'custom';

interface ChatBackgroundChoice {
  mode: ChatBackgroundMode;
  /** Of the mode `custom`. */
  url: string | null;
}

/** As the device keeps it. */
interface ChatBackgrounds {
  /** Stands in every chat that makes no choice of its own. */
  global: string | null;
  conversations: Readonly<Record<string, ChatBackgroundChoice>>;
}

const NO_CHOICE: ChatBackgroundChoice = { mode: 'inherit', url: null };
const NOTHING: ChatBackgrounds = { global: null, conversations: {} };

function readChoice(json: JsonObject): ChatBackgroundChoice {
  const url = textOf(json.url) || null;
  if (json.mode === 'none') return { mode: 'none', url: null };
  return json.mode === 'custom' && url ? { mode: 'custom', url } : NO_CHOICE;
}

function readBackgrounds(stored: unknown): ChatBackgrounds | undefined {
  if (!isJsonObject(stored)) return undefined;
  const conversations = isJsonObject(stored.conversations) ? Object.entries(stored.conversations) : [];
  return {
    global: textOf(stored.global) || null,
    conversations: Object.fromEntries(
      conversations.flatMap(([id, choice]) => (isJsonObject(choice) ? [[id, readChoice(choice)]] : [])),
    ),
  };
}

const kept = accountCopy('chat_background_v1', readBackgrounds);

/** The pictures that a user has put behind his chats. They stay on this device. */
class ChatBackgroundStore {
  /** None until it is read, or changed here. */
  private own: ChatBackgrounds | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    onSessionCleared(() => this.forget());
  }

  /** The chat page calls it when it opens. */
  loadChatBackgrounds() {
    this.own ??= kept.read() ?? NOTHING;
  }

  get globalUrl(): string | undefined {
    return this.own?.global ?? undefined;
  }

  choiceFor(conversationId: string): ChatBackgroundChoice {
    return this.own?.conversations[conversationId] ?? NO_CHOICE;
  }

  /** The address of what a chat shows. */
  effectiveBackground(conversationId: string): string | undefined {
    const { mode, url } = this.choiceFor(conversationId);
    return mode === 'inherit' ? this.globalUrl : (url ?? undefined);
  }

  /** Without an address the chat has no picture, whatever the others show. */
  setConversationBackground(conversationId: string, url?: string) {
    const choice: ChatBackgroundChoice = url ? { mode: 'custom', url } : { mode: 'none', url: null };
    this.change(({ conversations }) => ({ conversations: { ...conversations, [conversationId]: choice } }));
  }

  setGlobalBackground(url?: string) {
    this.change(() => ({ global: url ?? null }));
  }

  followDefaultBackground(conversationId: string) {
    this.change(({ conversations: { [conversationId]: _, ...others } }) => ({ conversations: others }));
  }

  private change(news: (before: ChatBackgrounds) => Partial<ChatBackgrounds>) {
    const before = this.own ?? kept.read() ?? NOTHING;
    this.own = { ...before, ...news(before) };
    kept.keep(this.own);
  }

  private forget() {
    this.own = undefined;
  }
}

export const chatBackgroundStore = new ChatBackgroundStore();
