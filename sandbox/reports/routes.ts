import { accountWith } from '../control';
import { type Routes, refuse } from '../routes';
import type { World } from '../world';
import { type Penalty, penalise, penaltiesIn, penaltyRow } from './penalties';

export const reportRoutes: Routes = {
  'GET /app/report/blackroom': ({ world, int }) =>
    penaltiesIn(world)
      .rows.slice(0, int('limit', 20))
      .map((penalty) => penaltyRow(world, penalty)),

  'GET /app/report/blackroom/:id': ({ world, param }) => {
    const penalty = penaltiesIn(world).rows.find(({ id }) => id === param('id'));
    return penalty ? penaltyRow(world, penalty) : refuse('公示记录不存在');
  },
};

export const reportControls = {
  penalise(
    world: World,
    {
      phone,
      scope = 'COMMUNITY',
      reason = '违反社区规范',
      duration = '7d',
      bans = { banPost: '1' },
    }: { phone: string } & Partial<Pick<Penalty, 'scope' | 'reason' | 'duration' | 'bans'>>,
  ) {
    penalise(world, accountWith(world, phone), { scope, reason, duration, bans });
  },
};
