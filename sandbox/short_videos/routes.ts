import { anyone, type Call, pageOf, type Routes, refuse } from '../routes';
import { filmsIn, keptFilmsIn, nextFilm, SILENT_FILM } from './films';

const favouritesOf = ({ world, me }: Call) => keptFilmsIn(world).get(me.id) ?? [];

export const shortVideoRoutes: Routes = {
  /** Returns one video per request. */
  'GET /app/short-video/page': (call) => {
    const film = nextFilm(call.world, call.me);
    return { ...film, favorited: favouritesOf(call).some(({ resourceId }) => resourceId === film.id) };
  },

  'GET /app/short-video/favorite/page': (call) =>
    pageOf(
      favouritesOf(call).map((film, index) => ({ ...film, id: `${index + 1}` })),
      call,
    ),

  'POST /app/short-video/favorite': (call) => {
    const { world, me, text } = call;
    const film = filmsIn(world).find(({ id }) => id === text('resourceId')) ?? refuse('视频不存在');
    const others = favouritesOf(call).filter(({ resourceId }) => resourceId !== film.id);
    keptFilmsIn(world).set(me.id, [{ ...film, resourceId: film.id! }, ...others]);
  },

  'DELETE /app/short-video/favorite/:id': (call) => {
    const others = favouritesOf(call).filter(({ resourceId }) => resourceId !== call.param('id'));
    keptFilmsIn(call.world).set(call.me.id, others);
  },

  [`GET ${SILENT_FILM}`]: anyone(() => new Promise(() => {})),
};
