/*
 * Wraps the backend calls of the login page: the captcha, two public settings, sending an SMS code
 * and three ways to log in. The three logins differ only in their grant type and proof, and share
 * completeLogin, which first trades the proof for tokens and then loads the user with the new
 * access token. The calls made directly here go out with withAuth off. Answers are checked while
 * they are read, so a malformed one fails here rather than later in the session.
 */
import { configText } from '@/core/config/runtime_config';
import { apiRequest, callApi, readApiEnvelope, requestOrFind, requireJsonObject } from '@/core/network';
import { fetchUserOf } from '@/core/session/fetch_current_user';
import type { SessionTokens } from '@/core/session/session';
import { FormatError } from '@/core/values/errors';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import type { Login } from './account_session';

/** A captcha picture. */
export interface CaptchaChallenge {
  /** False if the backend requires no captcha. */
  enabled: boolean;
  uuid: string;
  /** The picture's address, or "". */
  picture: string;
}

/** The user's answer to a captcha. Both are "" if none is required. */
export interface CaptchaAnswer {
  uuid: string;
  code: string;
}

export const NO_CAPTCHA: CaptchaAnswer = { uuid: '', code: '' };

export const fetchCaptcha = (): Promise<CaptchaChallenge> =>
  callApi('GET', '/auth/code', '获取验证码', {
    withAuth: false,
    // A captcha counts as required unless the backend says exactly false, so a missing
    // captchaEnabled gives enabled: true. An empty img stays "" instead of becoming a data URL
    // without content.
    read: (data) => {
      const { captchaEnabled, uuid, img } = requireJsonObject(data, '验证码格式异常');
      const base64 = textOf(img);
      return {
        enabled: captchaEnabled !== false,
        uuid: textOf(uuid),
        picture: base64 && `data:image/png;base64,${base64}`,
      };
    },
  });

/** Whether signing in with an unknown phone number creates an account. */
export const fetchRegistrationAllowed = (): Promise<boolean> =>
  callApi('GET', '/auth/register/config', '获取注册配置', {
    withAuth: false,
    // The default is the opposite of the captcha's: anything but a literal true means no
    // registration.
    read: (data) => requireJsonObject(data, '注册配置格式异常').registerUser === true,
  });

/** The carrier's key for one-tap login; "" while that is disabled. */
export const fetchNumberAuthSecret = (): Promise<string> =>
  callApi('GET', '/auth/number-auth/config', '获取一键登录配置', {
    query: { clientId: clientId(), platform: platformName() },
    withAuth: false,
    read: (data) => {
      const { enabled, sdkSecret } = requireJsonObject(data, '一键登录配置格式异常');
      return enabled === true ? textOf(sdkSecret) : '';
    },
  });

/** Sends a code to a phone number. Returns the backend's message. */
export async function sendSmsCode(
  phone: string,
  type: 'login' | 'bind_phone_new',
  captcha: CaptchaAnswer,
  description: string,
): Promise<string> {
  // With NO_CAPTCHA both captcha parameters become undefined instead of empty strings.
  const answer = await apiRequest('GET', '/resource/sms/code', description, {
    query: { phonenumber: phone, type, uuid: captcha.uuid || undefined, code: captcha.code || undefined },
    withAuth: false,
  });
  return readApiEnvelope(`${description}失败`, () => undefined, answer).msg;
}

export const loginWithPassword = (account: string, password: string, captcha: CaptchaAnswer) =>
  completeLogin('登录', 'frontendPassword', {
    username: account,
    password,
    rememberMe: false,
    code: captcha.code,
    uuid: captcha.uuid,
  });

export const loginWithSmsCode = (phone: string, smsCode: string, mayRegister: boolean) =>
  completeLogin(mayRegister ? '手机号登录/注册' : '手机号登录', 'frontendSms', {
    phonenumber: phone,
    smsCode,
  });

export const loginWithNumberToken = (token: string, mayRegister: boolean) =>
  completeLogin(mayRegister ? '一键登录/注册' : '一键登录', 'frontendNumberAuth', { accessToken: token });

/**
 * Rejects if the user cannot be loaded, even though tokens were already issued. In the body,
 * clientId and grantType come after the proof and would win over fields of the same name.
 */
async function completeLogin(description: string, grantType: string, proof: object): Promise<Login> {
  const tokens = await callApi('POST', '/auth/login', description, {
    ifLost: 'fail',
    body: { ...proof, clientId: clientId(), grantType },
    encryptRequest: true,
    withAuth: false,
    read: readLoginCredentials,
  });
  const fetchUser = () => fetchUserOf(tokens.accessToken);
  // Repeated if the answer is lost, because the SMS code cannot be used again.
  return { tokens, user: await requestOrFind(fetchUser, fetchUser) };
}

/**
 * The fallback to imUserId applies only if im_user_id is null or missing. An empty im_user_id is
 * kept and then fails the check below.
 */
function readLoginCredentials(data: unknown): SessionTokens {
  const json = requireJsonObject(data, '登录凭据格式异常');
  const tokens = {
    accessToken: textOf(json.access_token),
    refreshToken: textOf(json.refresh_token),
    userSig: textOf(json.user_sig),
    imUserId: textOf(json.im_user_id ?? json.imUserId),
  };
  // One empty credential out of the four rejects the whole login, so no partial session is
  // returned.
  if (!Object.values(tokens).every(Boolean)) throw new FormatError('登录响应缺少完整会话凭据');
  return tokens;
}

/**
 * A function, so that the setting is read at each request and not while the module loads.
 */
const clientId = () => configText('androidClientId');
