import type { GameCategory } from '@/games/game_catalogue';
import { markPlace, page, push } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { canPlaceOrder } from '../../order_entry';
import { isConsultSession, isOpenQuote, type OrderQuote } from '../order_quote';
import { fetchMyQuotes } from '../quotes_api';
import { contactOrderStaff } from './contact_staff';

const findStaffSheet = page(() => import('./find_staff_sheet').then((m) => m.FindStaffSheet), 'sheet');

/** Opens customer service: continues an open consultation, or starts a new one by choosing a game. */
export async function startConsultation(loadGames: () => Promise<readonly GameCategory[]>): Promise<void> {
  const isStillHere = markPlace();
  const finding = findOpenConsultation();
  if (!(await canPlaceOrder())) return;
  const open = await finding;
  if (!isStillHere()) return;
  if (open && !open.csOffline) return void contactOrderStaff(open);
  if (open) showWarningToast('原客服已离线，选好游戏后为你换一位在线客服');
  const games = await loadGames();
  if (!isStillHere()) return;
  if (!games.length) return showWarningToast('暂无可咨询的游戏');
  const consult = await push(findStaffSheet, { games });
  if (consult) void contactOrderStaff(consult);
}

/** Prefers consultations whose staff member is online. */
async function findOpenConsultation(): Promise<OrderQuote | undefined> {
  const quotes = await fetchMyQuotes().catch(() => []);
  const open = quotes.filter((quote) => isConsultSession(quote) && isOpenQuote(quote));
  return open.find(({ csOffline }) => !csOffline) ?? open[0];
}
