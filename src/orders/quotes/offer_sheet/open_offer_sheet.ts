import { page, push } from '@/ui_kit/navigation';
import type { OfferParams } from './offer_screen';

const offerSheet = page<OfferParams, boolean>(
  () => import('./offer_sheet').then((m) => m.OrderOfferSheet),
  'sheet',
);

/** Returns true if an offer was sent. */
export const openOfferSheet = (params: OfferParams) => push(offerSheet, params);
