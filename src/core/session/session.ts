import { protectedStore } from '@/platform/storage';
import { AppError } from '../values/errors';
import { readCredential } from './credentials';
import { notifySessionCleared, notifySessionRefreshed } from './session_events';
import { sessionChanged } from './session_scope';

/** The tokens returned by a login. */
export interface SessionTokens {
  accessToken: string;
  refreshToken: string;
  /** The signature for logging in to the chat service. */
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

/**
 * The session of the signed-in user. The copy in memory counts. It is written to protected storage, which all windows
 * of the browser share, as a whole and in order.
 */
class SessionStore {
  private held: Partial<SessionTokens> = {};
  /** All access tokens of this login; the last one is current. */
  private history: (string | undefined)[] = [];
  private loading?: Promise<void>;

  get accessToken(): string | undefined {
    return this.held.accessToken;
  }

  get refreshToken(): string | undefined {
    return this.held.refreshToken;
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

  /** Whether a token belongs to this login, though it may have been renewed since. */
  hasHeld(accessToken: string): boolean {
    return this.history.includes(accessToken);
  }

  /** Start-up awaits this before anything reads the tokens. */
  loadSessionTokens(): Promise<void> {
    this.loading ??= inTurn(readTokens).then(
      (tokens) => this.hold(tokens),
      (error) => {
        this.loading = undefined;
        throw error;
      },
    );
    return this.loading;
  }

  /** Loads tokens that another window has renewed; returns whether there were any. Throws if the user has changed. */
  async catchUp(): Promise<boolean> {
    await this.loadSessionTokens();
    const { history } = this;
    const stored = await inTurn(readTokens);
    // After a new login, even by the same user, the tokens that were read are stale.
    if (this.history !== history || stored.imUserId !== this.imUserId) throw sessionChanged();
    if (!isComplete(stored) || this.hasHeld(stored.accessToken)) return false;
    this.renew(stored);
    await notifySessionRefreshed();
    return true;
  }

  /** Replaces whatever session there is: login and account switch. If it cannot be stored, the former one stays. */
  async saveCompleteSession(tokens: SessionTokens): Promise<void> {
    const fresh = trimmed(tokens);
    if (!isComplete(fresh)) {
      throw new AppError('完整会话必须包含 access token、refresh token、UserSig 和聊天用户标识');
    }
    await this.loadSessionTokens();
    const former = this.held;
    this.hold({});
    void notifySessionCleared();
    this.hold(fresh);
    try {
      await this.store();
    } catch (error) {
      this.hold(former);
      await this.store().catch(() => undefined);
      throw error;
    }
  }

  /** Ends the session after a sign-out, an expiry, or a login on another device. */
  async discardSession(): Promise<void> {
    if (!this.hasCompleteSession()) await this.loadSessionTokens();
    const { imUserId } = this;
    this.hold({});
    void notifySessionCleared();
    await this.store(imUserId);
  }

  /** Takes over new tokens for the same session. They count even when the device cannot store them. */
  async saveRefreshedSession(tokens: SessionTokens): Promise<void> {
    this.renew(tokens);
    await this.store(tokens.imUserId).catch(() => undefined);
    await notifySessionRefreshed();
  }

  private hold(tokens: Partial<SessionTokens>) {
    this.held = tokens;
    this.history = [tokens.accessToken];
  }

  private renew(tokens: SessionTokens) {
    this.held = tokens;
    this.history.push(tokens.accessToken);
  }

  /**
   * With an `owner`, stores only while the stored session is still theirs: another window may have signed in
   * another user.
   */
  private store(owner?: string): Promise<void> {
    return inTurn(async () => {
      if (owner && (await readTokens()).imUserId !== owner) return;
      await protectedStore.write(
        Object.fromEntries(FIELDS.map((field) => [STORAGE_KEYS[field], this.held[field]])),
      );
    });
  }
}

export const session = new SessionStore();

/** The user's id in the chat service, for comparing with senders. Not the account id. */
export const currentChatUserId = (): string | undefined => session.imUserId;

/** Locks the stored session against other windows. */
const inTurn = <T>(task: () => Promise<T>): Promise<T> => navigator.locks.request('session', task);

async function readTokens(): Promise<Partial<SessionTokens>> {
  const texts = await Promise.all(FIELDS.map((field) => readCredential(STORAGE_KEYS[field])));
  return trimmed(Object.fromEntries(FIELDS.map((field, index) => [field, texts[index]])));
}

function trimmed(tokens: Partial<SessionTokens>): Partial<SessionTokens> {
  const texts = FIELDS.map((field) => [field, tokens[field]?.trim()] as const);
  return Object.fromEntries(texts.filter(([, text]) => text));
}

function isComplete(tokens: Partial<SessionTokens>): tokens is SessionTokens {
  return FIELDS.every((field) => tokens[field]);
}
