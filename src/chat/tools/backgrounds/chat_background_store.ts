import { makeAutoObservable } from 'mobx';
import { onSessionCleared } from '@/core/session/session_events';
import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, type JsonObject, textOf } from '@/core/values/readers';

/** `inherit` uses the default for all chats. */
type ChatBackgroundMode = 'inherit' | 'none' | 'custom';

interface ChatBackgroundChoice {
  mode: ChatBackgroundMode;
  /** Only set in mode `custom`. */
  url: string | null;
}

/** The stored format. */
interface ChatBackgrounds {
  /** The default for all chats. */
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

/** The user's chat backgrounds. They are stored on this device only. */
class ChatBackgroundStore {
  /** Undefined until loaded or changed. */
  private own: ChatBackgrounds | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    onSessionCleared(() => this.forget());
  }

  /** Called when the chat page opens. */
  loadChatBackgrounds() {
    this.own ??= kept.read() ?? NOTHING;
  }

  get globalUrl(): string | undefined {
    return this.own?.global ?? undefined;
  }

  choiceFor(conversationId: string): ChatBackgroundChoice {
    return this.own?.conversations[conversationId] ?? NO_CHOICE;
  }

  /** The URL of the background that a chat shows. */
  effectiveBackground(conversationId: string): string | undefined {
    const { mode, url } = this.choiceFor(conversationId);
    return mode === 'inherit' ? this.globalUrl : (url ?? undefined);
  }

  /** Without a URL the chat shows no background, even if there is a default. */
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
