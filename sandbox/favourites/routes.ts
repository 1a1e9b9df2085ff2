/*
 * Saves chat messages, lists them by kind, counts them and removes them, each time for the
 * signed-in account.
 */
import { pageOf, type Routes, refuse } from '../routes';
import { forgetMessage, savedMessagesOf, saveMessage } from './saved_messages';

/**
 * The order matters: the counts below are assigned by position to text, image, video and file.
 */
const KINDS = [1, 3, 5, 6];

export const favouriteRoutes: Routes = {
  'POST /app/favorite': ({ world, me, sent, text, int }) => {
    if (!text('msgKey') || !text('conversationId')) refuse('消息不存在');
    if (!KINDS.includes(int('elemType'))) refuse('该消息不支持收藏');
    return saveMessage(world, me, sent);
  },

  'GET /app/favorite/page': (call) => {
    const kind = call.int('elemType');
    const saved = savedMessagesOf(call.world, call.me);
    // A kind of 0 means no filter. Filtering comes before paging, so pages contain the chosen kind
    // alone.
    return pageOf(kind ? saved.filter(({ elemType }) => elemType === kind) : saved, call);
  },

  'GET /app/favorite/counts': ({ world, me }) => {
    const saved = savedMessagesOf(world, me);
    const [text, image, video, file] = KINDS.map(
      (kind) => saved.filter(({ elemType }) => elemType === kind).length,
    );
    return { total: saved.length, text, image, video, file };
  },

  'DELETE /app/favorite/:id': ({ world, me, param }) => forgetMessage(world, me, param('id')),
};
