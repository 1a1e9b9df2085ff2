import { randomBytes } from 'node:crypto';
import { worldPart } from '../world';

/** The state of the simulated carrier. Error codes are the carrier's own, "" for none. */
export interface NumberServiceState {
  /** Off by default, because a browser has no SIM card. */
  enabled: boolean;
  phone: string;
  carrier: 'CMCC' | 'CUCC' | 'CTCC';
  /** The error of the availability check, such as "600008" for no mobile data. */
  unavailableCode: string;
  /** The error after the user has agreed, such as "600015". */
  failureCode: string;
}

/** A simulated carrier that verifies the number of the phone's SIM card. */
class NumberService {
  readonly state: NumberServiceState = {
    enabled: false,
    phone: '13800000001',
    carrier: 'CMCC',
    unavailableCode: '',
    failureCode: '',
  };
  private readonly tokens = new Map<string, string>();

  /** Issues a token that replaces the password for one login. */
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
