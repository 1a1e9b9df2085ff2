import { type Account, demoPhones } from '../accounts';
import { type Routes, refuse } from '../routes';
import type { World } from '../world';
import { launchTicketsIn } from './launch_tickets';
import { addressOf, webPageRoutes } from './web_pages';

/** The app opens its workbenches for these ids. */
const desks = {
  [demoPhones.hr]: { id: '2092000000000000001', title: '人事工作台', icon: 'games/train-icon.webp' },
  [demoPhones.orderService]: {
    id: '2092000000000000002',
    title: '客服工作台',
    icon: 'games/mecha-icon.webp',
  },
} as Partial<Record<string, { id: string; title: string; icon: string }>>;

const ACADEMY = '2092000000000000010';

function programsFor(world: World, account: Account) {
  const desk = desks[account.phone];
  const programs = [
    {
      id: '2092000000000000011',
      title: '福利商城',
      description: '用金豆换游戏周边',
      icon: 'games/cube-icon.webp',
      url: addressOf(world, 'shop'),
    },
    {
      id: '2092000000000000012',
      title: '战绩拍照',
      description: '拍下战绩，生成分享图',
      icon: 'games/drift-icon.webp',
      url: addressOf(world, 'camera'),
    },
    {
      id: ACADEMY,
      title: '大神学院',
      description: '课程与考试，登录后学习',
      icon: 'games/chess-icon.webp',
      requiresLaunchTicket: true,
    },
    {
      id: '2092000000000000013',
      title: '我的收藏',
      entryType: 'app',
      appId: 'favorites',
      icon: 'games/star-icon.webp',
    },
    {
      id: '2092000000000000014',
      title: '天气',
      entryType: 'app',
      appId: 'weather',
      icon: 'games/cloud-icon.webp',
    },
    ...(desk ? [{ ...desk, description: '', authMode: 'WORKBENCH_TICKET' }] : []),
  ];
  return programs.map((program, sort) => ({ ...program, icon: world.picture(program.icon), sort }));
}

export const miniProgramRoutes: Routes = {
  ...webPageRoutes,

  'GET /app/miniProgram/list': ({ world, me }) => programsFor(world, me),

  'POST /app/miniProgram/:id/launch': ({ world, me, param }) => {
    if (param('id') !== ACADEMY) refuse('小程序不存在或已下线');
    const ticket = world.newId();
    launchTicketsIn(world).set(ticket, { account: me, expiresAt: world.now() + 60_000 });
    return { launchUrl: `${addressOf(world, 'academy')}?ticket=${ticket}` };
  },
};
