import { worldPart } from '../world';

export interface SecurityPolicy {
  /** A new phone number may ask for the login password on top of the codes. */
  phoneUpdateVerifyMode: 'sms' | 'sms_login_password';
}

export const securityPolicyIn = worldPart((): SecurityPolicy => ({ phoneUpdateVerifyMode: 'sms' }));
