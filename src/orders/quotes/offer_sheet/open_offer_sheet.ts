import { page, push } from '@/ui_kit/navigation';
import type { OfferParams } from './offer_screen';

const offerSheet = page<OfferParams, boolean>(
  () => import('./offer_sheet').then((m) => m.OrderOfferSheet),
  'sheet',
);

/** Answers true once something was offered. */
export const openOfferSheet = (params: OfferParams) => push(offerSheet, params);
