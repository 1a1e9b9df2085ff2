import { randomBytes } from 'node:crypto';
import { worldPart } from '../world';

/** A pretended carrier that knows the number of this phone's SIM card. */
class NumberService {
  /** Off until a test or a visitor orders it: a plain browser has no SIM card. */
  enabled = false;
  private readonly tokens = new Map<string, string>();

  /** A token that the backend takes once in place of a password. */
  issue(phone: string): string {
    const token = randomBytes(16).toString('hex');
    this.tokens.set(token, phone);
    return token;
  }

  redeem(token: string): string | undefined {
    const phone = this.tokens.get(token);
    this.tokens.delete(token);
    return phone;
  }
}

export const numberServiceIn = worldPart(() => new NumberService());
