import { AppError } from '../values/errors';
import { SerialQueue, withTimeout } from '../values/tasks';
import { readCredential, storeCredential } from './credentials';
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
  private held: Partial<SessionTokens> = {};
  private loading?: Promise<void>;
  private readonly writes = new SerialQueue();

  get accessToken(): string | undefined {
    return this.held.accessToken;
  }

  get refreshToken(): string | undefined {
    return this.held.refreshToken;
  }

  get userSig(): string | undefined {
    return this.held.userSig;
  }

  get imUserId(): string | undefined {
    return this.held.imUserId;
  }

  /** All four together; undefined while one is missing. */
  get tokens(): SessionTokens | undefined {
    return isComplete(this.held) ? this.held : undefined;
  }

  hasCompleteSession(): boolean {
    return this.tokens !== undefined;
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
    await this.replace(fresh);
  }

  /** The user signs out. */
  async discardSession(): Promise<void> {
    this.isDiscarded = true;
    await this.bidFarewell();
    await this.replace({});
  }

  /** The session is over without the user's doing: it expired, or somebody signed in elsewhere. */
  async clearSession(): Promise<void> {
    await this.loadSessionTokens();
    if (!Object.keys(this.held).length) return;
    // Nobody waits for the listeners: the calls that found the session gone have an answer to give.
    await this.replace({}).finally(() => void notifySessionCleared());
  }

  /** Takes over new tokens for the same session. They count even when the device cannot store them. */
  async saveRefreshedSession(tokens: SessionTokens): Promise<void> {
    this.held = tokens;
    await this.store().catch(() => undefined);
    await notifySessionRefreshed();
  }

  private async readTokens(): Promise<void> {
    const texts = await Promise.all(FIELDS.map((field) => readCredential(STORAGE_KEYS[field])));
    this.held = trimmed(Object.fromEntries(FIELDS.map((field, index) => [field, texts[index]])));
  }

  /** Lets the services drop what belongs to the old user while his session is still there. */
  private async bidFarewell(): Promise<void> {
    await this.loadSessionTokens();
    await withTimeout(notifySessionCleared(), FAREWELL_TIMEOUT).catch(() => undefined);
  }

  /** A session that cannot be stored is none. */
  private async replace(tokens: Partial<SessionTokens>): Promise<void> {
    this.held = tokens;
    try {
      await this.store();
    } catch (error) {
      if (this.held === tokens) {
        this.held = {};
        await this.store().catch(() => undefined);
      }
      throw error;
    }
  }

  private store(): Promise<void> {
    return this.writes.run(async () => {
      const writes = FIELDS.map((field) => storeCredential(STORAGE_KEYS[field], this.held[field]));
      // The next change must not begin while one of these is still on its way, even when another has failed.
      await Promise.allSettled(writes);
      await Promise.all(writes);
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
