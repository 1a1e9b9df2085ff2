import type { ServiceType } from '@/games/service_types';

export const noTexts = {
  externalOrderNo: '',
  externalBuyerRef: '',
  buyerAccount: '',
  customTitle: '',
  customDescription: '',
  customAmount: '',
  scheduleText: '',
  buyerNote: '',
};

export type EntryTexts = typeof noTexts;

/** All that somebody has chosen and typed for an order from outside; "" for what he has not chosen. */
export interface EntryDraft {
  texts: EntryTexts;
  gameId: string;
  serviceType: ServiceType;
  zoneId: string;
  templateId: string;
  /** What the buyer arranged elsewhere, not a package of the platform. */
  isCustom: boolean;
  /** The buyer has no account here yet. */
  isUnregistered: boolean;
}

export const emptyEntry: EntryDraft = {
  texts: noTexts,
  gameId: '',
  serviceType: 'COMPANION',
  zoneId: '',
  templateId: '',
  isCustom: false,
  isUnregistered: true,
};
