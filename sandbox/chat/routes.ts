import { keepUpload } from '../files';
import { anyone, type Routes, refuse } from '../routes';
import { sessionsIn } from '../sessions';
import { muteConversation } from './conversation_calls';
import { forbiddenWordsSince } from './forbidden_words';
import { platformSenders } from './posts';

export const chatRoutes: Routes = {
  'GET /app/setting/imConfig': anyone(() => ({
    appId: 1600001234,
    domain: '',
    version: '1',
    serverAdmin: platformSenders.admin.imUserId,
    businessNoticeSender: platformSenders.notices.imUserId,
    edition: 'prod',
  })),

  'GET /app/im/forbiddenWords': ({ text }) => forbiddenWordsSince(text('version')),

  'PUT /app/user/notification/conversation': (call) =>
    muteConversation(call, call.text('conversationId'), call.flag('muted')),

  /** Uploads files of messages. Authorised by the chat signature. */
  'POST /chat/files': anyone(({ world, sent, text }) => {
    const session = sessionsIn(world).withUserSig(text('userSig'));
    if (!session || session.ending) refuse('登录状态已失效，请重新登录', 401);
    return sent.file instanceof File ? keepUpload(world, sent.file) : refuse('请选择要上传的文件');
  }),
};
