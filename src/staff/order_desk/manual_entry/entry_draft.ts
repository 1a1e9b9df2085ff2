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

/** The entry form of an external order; "" for open choices. */
export interface EntryDraft {
  texts: EntryTexts;
  gameId: string;
  serviceType: ServiceType;
  zoneId: string;
  templateId: string;
  /** A custom service, not a package of the platform. */
  isCustom: boolean;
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
