import { protectedStore } from '@/platform/storage';
import { AppError } from '../values/errors';
import { readCredential } from './credentials';
import { notifySessionCleared, notifySessionRefreshed } from './session_events';
import { sessionChanged } from './session_scope';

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

/**
 * The session of the one user who is signed in. What counts is in memory; the protected storage, which all
 * windows of the browser share, follows it, one write after another, so that overlapping changes cannot
 * leave a mixture behind.
 */
class SessionStore {
  private held: Partial<SessionTokens> = {};
  /** The access tokens of this login so far; the last one is in use. */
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

  /** Start-up awaits this before anything asks who is signed in. */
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

  /** Takes over what another window has renewed, and gives whether it has. Fails when it has changed the user. */
  async catchUp(): Promise<boolean> {
    await this.loadSessionTokens();
    const { history } = this;
    const stored = await inTurn(readTokens);
    // A login meanwhile, even by the same user, makes what was read an old session.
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

  /** The session is over: the user signed out, it expired, or somebody signed in elsewhere. */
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

  /** With an `owner`, only while the stored session is still theirs: another window may have signed somebody in. */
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

/** Whom the chat knows the user as: to be compared with senders, never with account ids. */
export const currentChatUserId = (): string | undefined => session.imUserId;

/** One window at a time reads or writes the stored session. */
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
