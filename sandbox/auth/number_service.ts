import { randomBytes } from 'node:crypto';
import { worldPart } from '../world';

/** How the pretended carrier behaves. Codes are the carrier's own, "" when all is well. */
export interface NumberServiceState {
  /** Off at first: a plain browser has no SIM card. */
  enabled: boolean;
  phone: string;
  carrier: 'CMCC' | 'CUCC' | 'CTCC';
  /** Why it cannot be used at all, such as "600008" for no mobile data. */
  unavailableCode: string;
  /** Why it fails after the user agreed, such as "600015". */
  failureCode: string;
}

/** A carrier that knows the number of this phone's SIM card and vouches for it. */
class NumberService {
  readonly state: NumberServiceState = {
    enabled: false,
    phone: '13800000001',
    carrier: 'CMCC',
    unavailableCode: '',
    failureCode: '',
  };
  private readonly tokens = new Map<string, string>();

  /** A token that the backend takes once in place of a password. */
  issueToken(): string {
    const token = randomBytes(16).toString('hex');
    this.tokens.set(token, this.state.phone);
    return token;
  }

  redeem(token: string): string | undefined {
    const phone = this.tokens.get(token);
    this.tokens.delete(token);
    return phone;
  }
}

export const numberServiceIn = worldPart(() => new NumberService());
