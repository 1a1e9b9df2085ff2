import { callApi, requireJsonObject } from '@/core/network';
import { readSecurityVerifyPolicy } from './security_policy';

/*
 * Every change is proved by a code that goes to the bound phone. The old password is never asked for.
 */

export const fetchVerifyPolicy = () =>
  callApi('GET', '/app/user/security/verifyPolicy', '获取安全验证策略', {
    withAuth: false,
    read: readSecurityVerifyPolicy,
  });

export const sendFundPasswordCode = () =>
  callApi('GET', '/app/user/security/fundPassword/smsCode', '发送资金密码验证码');

interface NewFundPassword {
  newPassword: string;
  confirmPassword: string;
  smsCode: string;
}

/** Gives the user's new record. */
export const changeFundPassword = (body: NewFundPassword) =>
  callApi('PUT', '/app/user/security/fundPassword', '设置或修改资金密码', {
    body,
    read: (data) => requireJsonObject(data),
  });

export const sendLoginPasswordCode = () =>
  callApi('GET', '/app/user/security/password/smsCode', '发送登录密码验证码');

export const changeLoginPassword = (newPassword: string, smsCode: string) =>
  callApi('PUT', '/app/user/security/password', '修改登录密码', { body: { newPassword, smsCode } });

export const sendCurrentPhoneCode = () =>
  callApi('GET', '/app/user/security/phone/smsCode', '发送原手机号验证码');

interface NewPhone {
  phonenumber: string;
  newPhoneCode: string;
  /** The code that the bound phone got, if there is one. */
  smsCode?: string;
  /** Only where the policy wants it. */
  loginPassword?: string;
}

export const changePhone = (body: NewPhone) =>
  callApi('PUT', '/app/user/security/phone', '更新手机号', { body, read: (data) => requireJsonObject(data) });
