/*
 * Signs users in, renews and ends their sessions, and plays the carrier for the simulated phone. A
 * login picks a grant by name; the grant checks a password, an SMS code or a carrier token and
 * returns the account for which a session starts. Captchas, SMS codes and carrier tokens are kept
 * per world and must be requested before the login that uses them up. The controls at the end
 * change the login options and the carrier's state.
 */
import { readFileSync } from 'node:fs';
import { type Account, accountsIn, matchesSecret } from '../accounts';
import { anyone, type OpenCall, type Routes, refuse, say } from '../routes';
import { type Session, sessionsIn } from '../sessions';
import { cancellationsIn } from '../settings/cancellations';
import type { World } from '../world';
import { codesIn, type SmsPurpose } from './codes';
import { type LoginOptions, loginOptionsIn } from './login_options';
import { type NumberServiceState, numberServiceIn } from './number_service';

const picture = readFileSync(new URL('./picture_code.png', import.meta.url)).toString('base64');
const phone = readFileSync(new URL('./phone.js', import.meta.url));

export const authRoutes: Routes = {
  'GET /auth/code': anyone(({ world }) => {
    const { captchaEnabled } = loginOptionsIn(world);
    // The picture is the same each time and only the uuid is new. With captchas off there is no
    // uuid, and `checkPicture` asks for none.
    return captchaEnabled
      ? { captchaEnabled, img: picture, uuid: codesIn(world).newPicture() }
      : { captchaEnabled };
  }),

  'GET /auth/register/config': anyone(({ world }) => ({
    registerUser: loginOptionsIn(world).registrationAllowed,
  })),

  'GET /auth/number-auth/config': anyone(({ world }) => {
    const { enabled } = numberServiceIn(world).state;
    return { enabled, sdkSecret: enabled ? 'sandbox-number-service' : '' };
  }),

  'GET /resource/sms/code': anyone((call) => {
    const { world, text } = call;
    const purpose = text('type') as SmsPurpose;
    // The cast above checks nothing. The other purposes exist in the type, but this route, which
    // needs no session, refuses them.
    if (!['login', 'bind_phone_new'].includes(purpose)) refuse('不支持的验证码类型');
    if (!/^\d{6,20}$/.test(text('phonenumber'))) refuse('请输入正确的手机号');
    // Comes after the checks of the form, so that a mistyped number does not use up the captcha.
    checkPicture(call);
    codesIn(world).sendSms(text('phonenumber'), purpose);
    return say('验证码已发送');
  }),

  'POST /auth/login': anyone((call) => {
    const logIn = grants.get(call.text('grantType')) ?? refuse('不支持的登录方式');
    const account = logIn(call);
    // Checked after the grant, so only someone who has proved their identity learns of the
    // cancellation. Any status other than "approved" still lets the user in.
    if (cancellationsIn(call.world).get(account.id)?.status === 'approved') {
      refuse('该账号已注销，请使用其他账号登录');
    }
    return credentials(sessionsIn(call.world).start(account));
  }),

  'POST /auth/refresh': anyone(({ world, text }) => {
    const session = sessionsIn(world).renew(text('refresh_token'));
    return session ? credentials(session) : refuse('登录状态已失效，请重新登录', 401);
  }),

  'POST /auth/logout': ({ world, session }) => sessionsIn(world).end(session),

  // The simulated phone calls these to reach its carrier.
  'GET /phone.js': anyone(() => new Response(phone, { headers: { 'Content-Type': 'text/javascript' } })),
  'POST /phone/carrier': anyone(({ world }) => numberServiceIn(world).state),
  'POST /phone/token': anyone(({ world }) => {
    const { failureCode } = numberServiceIn(world).state;
    return failureCode ? { failureCode } : { token: numberServiceIn(world).issueToken() };
  }),
};

export const authControls = {
  // Merges into the current options, so those that are not named keep their values.
  loginOptions(world: World, options: Partial<LoginOptions>) {
    Object.assign(loginOptionsIn(world), options);
  },

  numberService(world: World, state: Partial<NumberServiceState>) {
    // Any change also switches the service on, unless `enabled: false` is passed. Earlier values
    // stay: a `failureCode` remains until it is set to "" again.
    Object.assign(numberServiceIn(world).state, { enabled: true, ...state });
  },
};

/**
 * A Map finds only the names listed here, whereas a plain object would also find inherited ones
 * such as "toString".
 */
const grants = new Map(
  Object.entries<(call: OpenCall) => Account>({
    frontendPassword(call) {
      checkPicture(call);
      const account = accountsIn(call.world).withLoginName(call.text('username'));
      // An unknown name and a wrong password get the same message, which does not reveal whether
      // the account exists. An account created by phone number has an empty hash, which matches no
      // password.
      if (!account || !matchesSecret(call.text('password'), account.passwordHash)) refuse('账号或密码错误');
      return account;
    },

    frontendSms({ world, text }) {
      const phone = text('phonenumber');
      // Refuses by throwing, so `ownerOf` never creates an account for a number that was not
      // verified.
      codesIn(world).takeSms({ phone, purpose: 'login', code: text('smsCode') });
      return ownerOf(world, phone);
    },

    frontendNumberAuth({ world, text }) {
      // Redeeming deletes the token, so a second login with it is refused.
      const phone =
        numberServiceIn(world).redeem(text('accessToken')) ?? refuse('一键登录凭证已失效，请重试');
      return ownerOf(world, phone);
    },
  }),
);

function checkPicture({ world, text }: OpenCall) {
  if (loginOptionsIn(world).captchaEnabled) codesIn(world).checkPicture(text('uuid'), text('code'));
}

/** Returns the account of a verified phone number, and creates it if necessary. */
function ownerOf(world: World, phone: string): Account {
  // Closed registration stops only unknown numbers; existing accounts can still log in.
  const accounts = accountsIn(world);
  const account = accounts.withPhone(phone);
  if (!account && !loginOptionsIn(world).registrationAllowed) refuse('该手机号尚未注册');
  return account ?? accounts.register(phone);
}

const credentials = ({ accessToken, refreshToken, userSig, account }: Session) => ({
  access_token: accessToken,
  refresh_token: refreshToken,
  user_sig: userSig,
  im_user_id: account.imUserId,
});
