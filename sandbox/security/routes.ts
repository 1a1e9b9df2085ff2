import { accountsIn, hashSecret, matchesSecret } from '../accounts';
import { codesIn, type SmsPurpose } from '../auth/codes';
import { anyone, type Call, type Routes, refuse, say } from '../routes';
import { userRecord } from '../user/user_record';
import type { World } from '../world';
import { type SecurityPolicy, securityPolicyIn } from './policy';

export const securityRoutes: Routes = {
  'GET /app/user/security/verifyPolicy': anyone(({ world }) => ({
    ...securityPolicyIn(world),
    passwordUpdateVerifyMode: 'sms',
    fundPasswordVerifyMode: 'sms',
    forgotPasswordVerifyMode: 'sms',
    forgotFundPasswordVerifyMode: 'sms',
  })),

  'GET /app/user/security/phone/smsCode': (call) => sendToBoundPhone(call, 'phone'),
  'GET /app/user/security/password/smsCode': (call) => sendToBoundPhone(call, 'password'),
  'GET /app/user/security/fundPassword/smsCode': (call) => sendToBoundPhone(call, 'fund_password'),

  'PUT /app/user/security/phone': (call) => {
    const { world, me, text } = call;
    const phone = text('phonenumber');
    if (!/^1[3-9]\d{9}$/.test(phone)) refuse('请输入正确的手机号');
    if (accountsIn(world).withPhone(phone)) refuse('该手机号已绑定其他账号');
    const asksPassword = securityPolicyIn(world).phoneUpdateVerifyMode === 'sms_login_password';
    if (asksPassword && !matchesSecret(text('loginPassword'), me.passwordHash)) refuse('登录密码错误');
    const newPhone = { phone, purpose: 'bind_phone_new', code: text('newPhoneCode') } as const;
    codesIn(world).takeSms(...(me.phone ? [proofOfBoundPhone(call, 'phone'), newPhone] : [newPhone]));
    me.phone = phone;
    return userRecord(world, me);
  },

  'PUT /app/user/security/password': (call) => {
    const password = call.text('newPassword');
    if (password.length < 6 || password.length > 32) refuse('新密码长度需为 6-32 位');
    codesIn(call.world).takeSms(proofOfBoundPhone(call, 'password'));
    call.me.passwordHash = hashSecret(password);
  },

  'PUT /app/user/security/fundPassword': (call) => {
    const { world, me, text } = call;
    if (!/^\d{6}$/.test(text('newPassword'))) refuse('资金密码必须为 6 位数字');
    if (text('confirmPassword') !== text('newPassword')) refuse('两次输入的资金密码不一致');
    codesIn(world).takeSms(proofOfBoundPhone(call, 'fund_password'));
    me.fundPasswordHash = hashSecret(text('newPassword'));
    return userRecord(world, me);
  },
};

export const securityControls = {
  securityPolicy(world: World, policy: SecurityPolicy) {
    Object.assign(securityPolicyIn(world), policy);
  },
};

export function sendToBoundPhone({ world, me }: Call, purpose: SmsPurpose) {
  if (!me.phone) refuse('当前账号未绑定手机号');
  codesIn(world).sendSms(me.phone, purpose);
  return say('验证码已发送');
}

export const proofOfBoundPhone = ({ me, text }: Call, purpose: SmsPurpose) => ({
  phone: me.phone,
  purpose,
  code: text('smsCode'),
});
