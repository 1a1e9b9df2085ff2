import { protectedStore } from '@/platform/storage';
import { AppError } from '../values/errors';
import { SerialQueue, withTimeout } from '../values/tasks';
import { readCredential } from './credentials';
import { notifySessionCleared, notifySessionRefreshed } from './session_events';

/** What the backend hands out at login. */
export interface SessionTokens {
  accessToken: string;
  refreshToken: string;
  /** Proves to the chat service who the user is. */
  userSig: string;
  /** The user's id in the chat service. Not the account id. */
  imUserId: string;
}

const STORAGE_KEYS: Record<keyof SessionTokens, string> = {
  accessToken: 'access_token',
  refreshToken: 'refresh_token',
  userSig: 'user_sig',
  imUserId: 'im_user_id',
};
const FIELDS = Object.keys(STORAGE_KEYS) as (keyof SessionTokens)[];

/** How long a sign-out waits for the services that say goodbye with the old session. */
const FAREWELL_TIMEOUT = 3000;

/**
 * The session of the one user who is signed in. What counts is in memory; the protected storage
 * follows it, one write after another, so that overlapping changes cannot leave a mixture behind.
 */
class SessionStore {
  /** The user signed out on purpose: calls that fail now ask nobody to sign in again. */
  isDiscarded = false;
  private tokens: Partial<SessionTokens> = {};
  private loading?: Promise<void>;
  private readonly writes = new SerialQueue();

  get accessToken(): string | undefined {
    return this.tokens.accessToken;
  }

  get refreshToken(): string | undefined {
    return this.tokens.refreshToken;
  }

  get userSig(): string | undefined {
    return this.tokens.userSig;
  }

  get imUserId(): string | undefined {
    return this.tokens.imUserId;
  }

  hasCompleteSession(): boolean {
    return isComplete(this.tokens);
  }

  /** Start-up awaits this before anything asks who is signed in. */
  loadSessionTokens(): Promise<void> {
    this.loading ??= this.readTokens().catch((error) => {
      this.loading = undefined;
      throw error;
    });
    return this.loading;
  }

  /** Replaces whatever session there is: login and account switch. */
  async saveCompleteSession(tokens: SessionTokens): Promise<void> {
    const fresh = trimmed(tokens);
    if (!isComplete(fresh)) {
      throw new AppError('完整会话必须包含 access token、refresh token、UserSig 和聊天用户标识');
    }
    this.isDiscarded = false;
    await this.bidFarewell();
    await this.replace(fresh, {});
  }

  /** The user signs out. */
  async discardSession(): Promise<void> {
    this.isDiscarded = true;
    await this.bidFarewell();
    await this.replace({}, {});
  }

  /** The session is over without the user's doing: it expired, or somebody signed in elsewhere. */
  async clearSession(): Promise<void> {
    await this.loadSessionTokens();
    if (!Object.keys(this.tokens).length) return;
    // Nobody waits for the listeners: the calls that found the session gone have an answer to give.
    await this.replace({}, {}).finally(() => void notifySessionCleared());
  }

  /** Takes over renewed tokens of the same session; without a new refresh token the old one stays. */
  async saveRefreshedSession(
    tokens: Omit<SessionTokens, 'refreshToken'> & { refreshToken?: string },
  ): Promise<void> {
    await this.loadSessionTokens();
    const previous = this.tokens;
    const fresh = { refreshToken: previous.refreshToken, ...trimmed(tokens) };
    if (!fresh.accessToken || !fresh.userSig || !fresh.imUserId) {
      throw new AppError('刷新后的 access token、UserSig 和聊天用户标识均不能为空');
    }
    if (!fresh.refreshToken) throw new AppError('刷新会话时缺少 refresh token');
    await this.replace(fresh, previous);
    await notifySessionRefreshed();
  }

  private async readTokens(): Promise<void> {
    const texts = await Promise.all(FIELDS.map((field) => readCredential(STORAGE_KEYS[field])));
    this.tokens = trimmed(Object.fromEntries(FIELDS.map((field, index) => [field, texts[index]])));
  }

  /** Lets the services drop what belongs to the old user while his session is still there. */
  private async bidFarewell(): Promise<void> {
    await this.loadSessionTokens();
    await withTimeout(notifySessionCleared(), FAREWELL_TIMEOUT).catch(() => undefined);
  }

  /** When the new tokens cannot be stored, those of `fallback` count. */
  private async replace(tokens: Partial<SessionTokens>, fallback: Partial<SessionTokens>): Promise<void> {
    this.tokens = tokens;
    try {
      await this.store();
    } catch (error) {
      if (this.tokens === tokens) {
        this.tokens = fallback;
        await this.store().catch(() => undefined);
      }
      throw error;
    }
  }

  private store(): Promise<void> {
    return this.writes.run(async () => {
      const { tokens } = this;
      await Promise.all(
        FIELDS.map((field) => {
          const text = tokens[field];
          return text
            ? protectedStore.write(STORAGE_KEYS[field], text)
            : protectedStore.remove(STORAGE_KEYS[field]);
        }),
      );
    });
  }
}

export const session = new SessionStore();

/** Whom the chat knows the user as: to be compared with senders, never with account ids. */
export const currentChatUserId = (): string | undefined => session.imUserId;

function trimmed(tokens: Partial<SessionTokens>): Partial<SessionTokens> {
  const texts = FIELDS.map((field) => [field, tokens[field]?.trim()] as const);
  return Object.fromEntries(texts.filter(([, text]) => text));
}

function isComplete(tokens: Partial<SessionTokens>): tokens is SessionTokens {
  return FIELDS.every((field) => tokens[field]);
}
