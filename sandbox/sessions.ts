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
}

const newToken = () => randomBytes(24).toString('base64url');

export class Sessions {
  private open: Session[] = [];

  constructor(private readonly world: World) {}

  /** Signs an account in. Whoever was signed in to it before is out. */
  start(account: Account): Session {
    this.endAll(account);
    const session = { account, ...this.newTokens() };
    this.open.push(session);
    return session;
  }

  /** Gives the session new tokens; the old ones are worth nothing from now on. */
  renew(refreshToken: string): Session | undefined {
    const session = this.open.find((open) => open.refreshToken === refreshToken);
    if (!session || session.refreshUntil <= this.world.now()) return undefined;
    return Object.assign(session, this.newTokens());
  }

  withAccessToken(accessToken: string): Session | undefined {
    const session = this.open.find((open) => open.accessToken === accessToken);
    return session && session.accessUntil > this.world.now() ? session : undefined;
  }

  withUserSig(userSig: string): Session | undefined {
    return this.open.find((open) => open.userSig === userSig);
  }

  end(session: Session) {
    this.open = this.open.filter((open) => open !== session);
  }

  endAll(account: Account) {
    this.open = this.open.filter((open) => open.account !== account);
  }

  /** Lets the access tokens run out at once; with `refresh` the sessions cannot be renewed either. */
  expire(account: Account | undefined, { refresh }: { refresh: boolean }) {
    for (const session of this.open) {
      if (account && session.account !== account) continue;
      session.accessUntil = 0;
      if (refresh) session.refreshUntil = 0;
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
