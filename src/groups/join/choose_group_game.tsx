import type { GameCategory } from '@/games/game_catalogue';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showWarningToast } from '@/ui_kit/overlays/toasts';

export async function chooseGroupGame(games: readonly GameCategory[], selected: GameCategory | null) {
  if (!games.length) return showWarningToast('暂无可选游戏');
  const id = await showOptionSheet({
    title: '选择所属游戏',
    options: games.map((game) => ({
      value: game.id,
      title: game.name,
      leading: <GameIcon game={game} size={28} />,
    })),
    selected: selected?.id,
  });
  return games.find((game) => game.id === id);
}
