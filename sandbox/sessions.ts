import { randomBytes } from 'node:crypto';
import type { Account } from './accounts';
import { type World, worldPart } from './world';

const accessLifetime = 2 * 3600_000;
const refreshLifetime = 30 * 24 * 3600_000;

export interface Session {
  readonly account: Account;
  accessToken: string;
  refreshToken: string;
  /** Proves to the chat gateway who is calling. */
  userSig: string;
  accessUntil: number;
  refreshUntil: number;
  /** What it was last renewed with, until somebody comes with the new access token. */
  renewedWith?: string;
  /** Once it is over: whether another device took it over. */
  ending?: 'replaced' | 'ended';
}

const newToken = () => randomBytes(24).toString('base64url');

class Sessions {
  private open: Session[] = [];
  /** Also those of ended sessions and from before a renewal, to tell a client why it is out. */
  private readonly signatures = new Map<string, Session>();
  /** Hears of every session that ends. */
  onEnd: (session: Session) => void = () => {};

  constructor(private readonly world: World) {}

  /** Signs an account in. Whoever was signed in to it before is out. */
  start(account: Account): Session {
    this.finish((open) => open.account === account, 'replaced');
    const session: Session = { account, ...this.newTokens() };
    this.open.push(session);
    this.signatures.set(session.userSig, session);
    return session;
  }

  /**
   * Gives the session new tokens; the old ones are worth nothing from now on. Only who did not get the answer may
   * ask for it again.
   */
  renew(refreshToken: string): Session | undefined {
    const unheard = this.open.find((open) => open.renewedWith === refreshToken);
    if (unheard && unheard.accessUntil > this.world.now()) return unheard;
    const session = unheard ?? this.open.find((open) => open.refreshToken === refreshToken);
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

  /** The session that this signature belongs or belonged to. */
  withUserSig(userSig: string): Session | undefined {
    return this.signatures.get(userSig);
  }

  /** Then nobody else speaks for him, also while his phone sleeps. */
  isSignedIn = (account: Account): boolean => this.open.some((open) => open.account === account);

  end(session: Session) {
    this.finish((open) => open === session, 'ended');
  }

  endAll(account: Account) {
    this.finish((open) => open.account === account, 'ended');
  }

  /** Lets the access tokens run out at once; with `refresh` the sessions cannot be renewed either. */
  expire(account: Account | undefined, { refresh }: { refresh: boolean }) {
    for (const session of this.open) {
      if (account && session.account !== account) continue;
      session.accessUntil = 0;
      if (refresh) session.refreshUntil = 0;
    }
  }

  private finish(isMeant: (session: Session) => boolean, ending: Session['ending']) {
    const over = this.open.filter(isMeant);
    this.open = this.open.filter((session) => !isMeant(session));
    for (const session of over) {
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
