import { type Routes, refuse } from '../routes';
import { saveMessage } from './saved_messages';

const KINDS = [1, 3, 5, 6];

export const favouriteRoutes: Routes = {
  'POST /app/favorite': ({ world, me, sent, text, int }) => {
    if (!text('msgKey') || !text('conversationId')) refuse('消息不存在');
    if (!KINDS.includes(int('elemType'))) refuse('该消息不支持收藏');
    return saveMessage(world, me, sent);
  },
};
