import { randomBytes } from 'node:crypto';
import type { Account } from './accounts';
import { type World, worldPart } from './world';

const accessLifetime = 2 * 3600_000;
const refreshLifetime = 30 * 24 * 3600_000;

export interface Session {
  readonly account: Account;
  accessToken: string;
  refreshToken: string;
  /** Signs the user in to the chat. */
  userSig: string;
  accessUntil: number;
  refreshUntil: number;
  /** The refresh token of the last renewal, until the app uses the new access token. */
  renewedWith?: string;
  /** Set when the session has ended. "replaced" means that another device has signed in. */
  ending?: 'replaced' | 'ended';
}

const newToken = () => randomBytes(24).toString('base64url');

class Sessions {
  private open: Session[] = [];
  /** Includes signatures of ended sessions, so that a client can be told why it was signed out. */
  private readonly signatures = new Map<string, Session>();
  /** Called for every session that ends. */
  onEnd: (session: Session) => void = () => {};

  constructor(private readonly world: World) {}

  /** Signs in to an account, which ends its previous session. */
  start(account: Account): Session {
    this.finish((open) => open.account === account, 'replaced');
    const session: Session = { account, ...this.newTokens() };
    this.open.push(session);
    this.signatures.set(session.userSig, session);
    return session;
  }

  /**
   * Replaces the tokens of a session. If the answer is lost, the old refresh token can be used again until the app
   * uses the new access token.
   */
  renew(refreshToken: string): Session | undefined {
    const unconfirmed = this.open.find((open) => open.renewedWith === refreshToken);
    if (unconfirmed && unconfirmed.accessUntil > this.world.now()) return unconfirmed;
    const session = unconfirmed ?? this.open.find((open) => open.refreshToken === refreshToken);
    if (!session || session.refreshUntil <= this.world.now()) return undefined;
    Object.assign(session, this.newTokens(), { renewedWith: refreshToken });
    this.signatures.set(session.userSig, session);
    return session;
  }

  withAccessToken(accessToken: string): Session | undefined {
    const session = this.open.find((open) => open.accessToken === accessToken);
    if (session) session.renewedWith = undefined;
    return session && session.accessUntil > this.world.now() ? session : undefined;
  }

  /** Also finds ended sessions. */
  withUserSig(userSig: string): Session | undefined {
    return this.signatures.get(userSig);
  }

  /** Signed-in users are not simulated, even while their phone sleeps. */
  isSignedIn = (account: Account): boolean => this.open.some((open) => open.account === account);

  end(session: Session) {
    this.finish((open) => open === session, 'ended');
  }

  endAll(account: Account) {
    this.finish((open) => open.account === account, 'ended');
  }

  /** Expires the access tokens and, with `refresh`, the refresh tokens. */
  expire(account: Account | undefined, { refresh }: { refresh: boolean }) {
    for (const session of this.open) {
      if (account && session.account !== account) continue;
      session.accessUntil = 0;
      if (refresh) session.refreshUntil = 0;
    }
  }

  private finish(matches: (session: Session) => boolean, ending: Session['ending']) {
    const ended = this.open.filter(matches);
    this.open = this.open.filter((session) => !matches(session));
    for (const session of ended) {
      session.ending = ending;
      this.onEnd(session);
    }
  }

  private newTokens() {
    return {
      accessToken: newToken(),
      refreshToken: newToken(),
      userSig: newToken(),
      accessUntil: this.world.now() + accessLifetime,
      refreshUntil: this.world.now() + refreshLifetime,
    };
  }
}

export const sessionsIn = worldPart((world) => new Sessions(world));
