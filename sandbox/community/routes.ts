import { pageOf, type Routes } from '../routes';
import { timeText, type World } from '../world';
import { type Moment, momentsIn } from './moments';

export const communityRoutes: Routes = {
  'GET /app/community/search': (call) => {
    const publicUserId = call.text('userId');
    const found = momentsIn(call.world).filter(({ author }) => author.username === publicUserId);
    return pageOf(
      found.map((moment) => momentRecord(call.world, moment)),
      call,
    );
  },
};

const momentRecord = (world: World, { id, author, content, pictures, video, createdAt }: Moment) => ({
  id,
  userId: author.id,
  userName: author.nickname,
  userPublicId: author.username,
  userAvatarUrl: author.avatar,
  content,
  mediaKind: video ? '2' : '1',
  mediaCount: video ? 1 : pictures.length,
  media: video
    ? [{ url: world.picture(`${video}.mp4`), coverUrl: world.picture(`${video}.webp`), mediaKind: '2' }]
    : pictures.map((file) => ({ url: world.picture(file), coverUrl: '', mediaKind: '1' })),
  createTime: timeText(createdAt),
});
