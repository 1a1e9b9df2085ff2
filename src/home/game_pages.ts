import { filterRealGames, type GameCategory } from '@/games/game_catalogue';
import { brandColor } from '@/ui_kit/theme/palette';

const builtInGame = (id: string, name: string, themeColor: string): GameCategory => ({
  id,
  name,
  themeColor,
  iconUrl: '',
  zones: [],
  isFeatured: false,
  featuredSort: 0,
});

/** Shown until the real catalogue has loaded. They cannot filter the providers. */
export const builtInGames: readonly GameCategory[] = [
  builtInGame('hot', '全部', brandColor),
  builtInGame('wzry', '王者荣耀', '#f0b429'),
  builtInGame('hpjy', '和平精英', '#10b981'),
  builtInGame('ys', '原神', '#e8d15a'),
  builtInGame('lol', '英雄联盟', '#c89b3c'),
  builtInGame('valorant', '无畏契约', '#ff4655'),
  builtInGame('cs2', 'CS2', '#de9b35'),
  builtInGame('naraka', '永劫无间', '#a855f7'),
  builtInGame('egg', '蛋仔派对', '#38bdf8'),
  builtInGame('pw', '陪玩', '#ec4899'),
];

const FIRST_PAGE = 10;
const LATER_PAGE = 15;

/** Splits the games into the featured ones and pages of the others. The last page has room for one more tile. */
export function splitHomeGames(games: readonly GameCategory[]) {
  const real = filterRealGames(games);
  const featured = real.filter((game) => game.isFeatured).sort((a, b) => a.featuredSort - b.featuredSort);
  const others = real.filter((game) => !game.isFeatured);
  const pages: GameCategory[][] = [];
  while (others.length) {
    const room = pages.length ? LATER_PAGE : FIRST_PAGE;
    pages.push(others.splice(0, others.length === room ? room - 1 : room));
  }
  return { featured, pages };
}
