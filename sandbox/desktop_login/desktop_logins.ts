/*
 * Keeps desktop logins in memory from the creation of a code until a phone confirms or cancels it.
 */
import { randomUUID } from 'node:crypto';
import type { Account } from '../accounts';
import { refuse } from '../routes';
import { type World, worldPart } from '../world';

const codeLifetime = 3 * 60_000;

interface DesktopLogin {
  sid: string;
  /**
   * Expiry is not stored here but derived from the clock at each reading.
   */
  status: 'created' | 'confirmed' | 'cancelled';
  expireAt: number;
  account?: Account;
}

/** Desktop sessions that show a QR code and wait for a phone to approve the login. */
class DesktopLogins {
  private readonly bySid = new Map<string, DesktopLogin>();

  constructor(private readonly world: World) {}

  create(): DesktopLogin {
    const login: DesktopLogin = {
      sid: randomUUID(),
      status: 'created',
      expireAt: this.world.now() + codeLifetime,
    };
    this.bySid.set(login.sid, login);
    return login;
  }

  find(sid: string): DesktopLogin {
    return this.bySid.get(sid) ?? refuse('登录请求不存在');
  }

  statusOf({ status, expireAt }: DesktopLogin) {
    // A code expires exactly three minutes after its creation. A settled login keeps its status
    // after that.
    return status === 'created' && expireAt <= this.world.now() ? 'expired' : status;
  }

  settle(sid: string, status: 'confirmed' | 'cancelled', account: Account) {
    const login = this.find(sid);
    // Lets a login be settled once: a second answer, or one after expiry, is refused before
    // anything changes.
    if (this.statusOf(login) !== 'created') refuse('二维码已失效，请在桌面端刷新');
    Object.assign(login, { status, account });
  }
}

export const desktopLoginsIn = worldPart((world) => new DesktopLogins(world));

/** The content of the QR code. */
export const loginLink = (sid: string) => `tavrel://login?type=login&sid=${sid}`;
