import { maskPhone } from '@/auth/security_kit/phone';

/** Says where the code for a new password is sent. */
export const codeDestinationText = (phone: string, password: '新密码' | '新资金密码') =>
  phone
    ? `验证码将发送至 ${maskPhone(phone, { short: '已绑定手机号' })}，验证后可直接设置${password}。`
    : '当前账号未绑定手机号，请先完成手机号绑定。';
