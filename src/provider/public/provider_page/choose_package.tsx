/*
 * Asks the buyer for one of several packages in an option sheet, sorted by game and then by kind
 * of service, and resolves to the chosen package.
 */
import { ServiceTypeIcon } from '@/games/service_marks';
import { GoldBeanAmount } from '@/ui_kit/money';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { isCoaching, type PublicPackage } from '../public_provider';
import { gameName } from './package_choice';

/** Lets the buyer pick a package. A single one is returned at once. */
export async function choosePackage(packages: readonly PublicPackage[]): Promise<PublicPackage | undefined> {
  // An empty list resolves to undefined without opening a sheet.
  if (packages.length < 2) return packages[0];
  const games = [...new Set(packages.map(({ gameId }) => gameId))];
  // Games keep the order in which they first appear, and within a game coaching comes last, as
  // Number(true) is 1. `toSorted` copies, so the caller's list keeps its order.
  const sorted = packages.toSorted(
    (a, b) =>
      games.indexOf(a.gameId) - games.indexOf(b.gameId) || Number(isCoaching(a)) - Number(isCoaching(b)),
  );
  return showOptionSheet({
    title: '选择服务套餐',
    options: sorted.map((offer) => ({
      value: offer,
      title: offer.packageName,
      subtitle: gameName(offer.gameId),
      trailing: <GoldBeanAmount amount={offer.price} className="text-16 font-black" />,
      leading: <ServiceTypeIcon serviceType={offer.serviceType} size={28} />,
    })),
  });
}
