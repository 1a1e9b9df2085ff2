import { type Account, accountsIn, matchesSecret } from '../accounts';
import { keepUpload } from '../files';
import { anyone, type OpenCall, type Routes, refuse } from '../routes';
import { type Session, sessionsIn } from '../sessions';

export const authRoutes: Routes = {
  'POST /auth/login': anyone((call) => credentials(sessionsIn(call.world).start(login(call)))),

  'POST /auth/refresh': anyone(({ world, text }) => {
    const session = sessionsIn(world).renew(text('refresh_token'));
    return session ? credentials(session) : refuse('登录状态已失效，请重新登录', 401);
  }),

  'POST /auth/logout': ({ world, session }) => sessionsIn(world).end(session),

  'GET /app/user/getInfo': ({ me }) => userInfo(me),

  'POST /app/resource/oss/upload': ({ world, sent }) =>
    sent.file instanceof File ? keepUpload(world, sent.file) : refuse('请选择要上传的文件'),
};

function login({ world, text }: OpenCall): Account {
  const account = accountsIn(world).withPhone(text('username'));
  if (!account || !matchesSecret(text('password'), account.passwordHash)) refuse('账号或密码错误');
  return account;
}

const credentials = (session: Session) => ({
  access_token: session.accessToken,
  refresh_token: session.refreshToken,
  user_sig: session.userSig,
  im_user_id: session.account.imUserId,
});

const userInfo = (account: Account) => ({
  id: account.id,
  imUserId: account.imUserId,
  username: account.username,
  nickname: account.nickname,
  avatar: account.avatar,
  phonenumber: account.phone,
  sex: account.sex,
  bio: account.bio,
  fundPasswordSet: account.fundPasswordHash !== '',
});
