/*
 * Draws one service as a tappable row with its icon, name and price. The service type sets the
 * colour of the row, and the tap is left to the caller.
 */
import type { CSSProperties } from 'react';
import { ServiceTypeIcon } from '@/games/service_marks';
import { serviceTypeAccentColor } from '@/games/service_types';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GoldBeanAmount } from '@/ui_kit/money';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { PublicPackage } from './public_provider';

/** A service that a provider sells. */
export function PackageCard({ offer, onTap }: { offer: PublicPackage; onTap: () => void }) {
  // Its accent colour is set once as the CSS variable --service, which both the strip at the edge
  // and the gradient of the price read. The cast is needed because React's style type does not
  // know custom properties. A long name wraps in the space left over, since the price does not
  // shrink.
  const { serviceType } = offer;
  return (
    <Tappable
      onTap={onTap}
      style={{ '--service': serviceTypeAccentColor(serviceType) } as CSSProperties}
      className="relative flex min-h-72 w-full items-center gap-10 overflow-hidden rounded-14 border py-12 ps-18 pe-10 text-start"
    >
      <span className="absolute inset-y-0 start-0 w-6 bg-[linear-gradient(90deg,var(--service),color-mix(in_srgb,var(--service)_72%,#0000))]" />
      <ServiceTypeIcon serviceType={serviceType} size={24} />
      <span className="min-w-0 flex-1 text-14 font-bold wrap-anywhere">{offer.packageName}</span>
      <GoldBeanAmount
        amount={offer.price}
        iconSize={19}
        className="shrink-0 bg-[linear-gradient(90deg,var(--service),var(--color-accent))] bg-clip-text text-[1.125rem] leading-[1.3] font-black text-transparent"
      />
      <ChevronIcon className="-ms-6 size-18 shrink-0 text-tertiary" />
    </Tappable>
  );
}
