import { formatBeans } from '@/core/money';
import { ServiceTypeIcon } from '@/games/service_marks';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { isCoaching, type PublicPackage } from '../public_provider';
import { gameName } from './package_choice';

/** Lets the buyer pick one of all packages; a single one needs no question. */
export async function choosePackage(packages: readonly PublicPackage[]): Promise<PublicPackage | undefined> {
  if (packages.length < 2) return packages[0];
  const hasGames = packages.some(({ gameId }) => gameId !== packages[0]!.gameId);
  const sorted = packages.toSorted((a, b) => Number(isCoaching(a)) - Number(isCoaching(b)));
  return showOptionSheet({
    title: '选择服务套餐',
    options: sorted.map((offer) => ({
      value: offer,
      title: offer.packageName,
      // The same service often comes for several games.
      subtitle: hasGames
        ? `${gameName(offer.gameId)} · ${formatBeans(offer.price)}`
        : formatBeans(offer.price),
      leading: <ServiceTypeIcon serviceType={offer.serviceType} size={28} />,
    })),
  });
}
