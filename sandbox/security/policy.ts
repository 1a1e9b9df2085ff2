import { worldPart } from '../world';

export interface SecurityPolicy {
  /** A change of phone may need the login password in addition to the codes. */
  phoneUpdateVerifyMode: 'sms' | 'sms_login_password';
}

export const securityPolicyIn = worldPart((): SecurityPolicy => ({ phoneUpdateVerifyMode: 'sms' }));
