import { anyone, type Routes } from '../routes';
import { gamesIn } from './games';

export const gameRoutes: Routes = {
  'GET /app/games': anyone(({ world }) => gamesIn(world)),
};
