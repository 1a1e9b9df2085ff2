/*
 * Serves short videos one at a time and keeps each user's favourites. A favourite is a copy of the
 * video whose `resourceId` holds the video's id, and changes store a new list instead of editing
 * the old one.
 */
import { anyone, type Call, pageOf, type Routes, refuse } from '../routes';
import { favouriteVideosIn, nextVideo, SILENT_VIDEO, videosIn } from './videos';

const favouritesOf = ({ world, me }: Call) => favouriteVideosIn(world).get(me.id) ?? [];

export const shortVideoRoutes: Routes = {
  /** Returns one video per request. */
  'GET /app/short-video/page': (call) => {
    // Advances the user's position, so repeating the request gives another video.
    const video = nextVideo(call.world, call.me);
    return { ...video, favorited: favouritesOf(call).some(({ resourceId }) => resourceId === video.id) };
  },

  'GET /app/short-video/favorite/page': (call) =>
    pageOf(
      favouritesOf(call).map((video, index) => ({ ...video, id: `${index + 1}` })),
      call,
    ),

  'POST /app/short-video/favorite': (call) => {
    const { world, me, text } = call;
    const video = videosIn(world).find(({ id }) => id === text('resourceId')) ?? refuse('视频不存在');
    // Removing the video first means that saving it again moves it to the front without a
    // duplicate.
    const others = favouritesOf(call).filter(({ resourceId }) => resourceId !== video.id);
    favouriteVideosIn(world).set(me.id, [{ ...video, resourceId: video.id! }, ...others]);
  },

  'DELETE /app/short-video/favorite/:id': (call) => {
    // `:id` is compared with the video's id, not with the position that the favourites page sends
    // as `id`. An unknown id changes nothing.
    const others = favouritesOf(call).filter(({ resourceId }) => resourceId !== call.param('id'));
    favouriteVideosIn(call.world).set(call.me.id, others);
  },

  [`GET ${SILENT_VIDEO}`]: anyone(() => new Promise(() => {})),
};
