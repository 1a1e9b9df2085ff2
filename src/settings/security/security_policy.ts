import { requireJsonObject } from '@/core/network';
import { textOf } from '@/core/values/readers';

/** The verification for a change of phone: SMS codes only, or also the login password. */
export type SecurityVerifyMode = 'sms' | 'smsLoginPassword';

interface SecurityVerifyPolicy {
  phoneUpdateMode: SecurityVerifyMode;
}

export const readSecurityVerifyPolicy = (data: unknown): SecurityVerifyPolicy => ({
  phoneUpdateMode: readMode(requireJsonObject(data, '安全验证策略格式异常').phoneUpdateVerifyMode),
});

const readMode = (value: unknown): SecurityVerifyMode =>
  textOf(value).toLowerCase() === 'sms_login_password' ? 'smsLoginPassword' : 'sms';
