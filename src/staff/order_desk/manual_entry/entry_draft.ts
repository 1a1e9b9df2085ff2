import { accountCopy } from '@/core/storage/device_copy';
import { objectOf, textOf, textOr, textsIn } from '@/core/values/readers';
import type { ServiceType } from '@/games/service_types';
import { serviceTypeOf } from '@/games/service_types';

const textNames = [
  'externalOrderNo',
  'externalBuyerRef',
  'buyerAccount',
  'customTitle',
  'customDescription',
  'customAmount',
  'scheduleText',
  'buyerNote',
] as const;

export type EntryTexts = Record<(typeof textNames)[number], string>;

export const noTexts = textsIn({}, ...textNames);

/** All that somebody has chosen and typed for an order from outside. */
export interface EntryDraft {
  texts: EntryTexts;
  gameId: string | undefined;
  serviceType: ServiceType;
  zoneId: string | undefined;
  templateId: string | undefined;
  /** What the buyer arranged elsewhere, not a package of the platform. */
  isCustom: boolean;
  /** The buyer has no account here yet. */
  isUnregistered: boolean;
}

export const readEntryDraft = (stored: unknown): EntryDraft => {
  const json = objectOf(stored);
  return {
    texts: textsIn(objectOf(json.texts), ...textNames),
    gameId: textOr(json.gameId, undefined),
    serviceType: serviceTypeOf(textOf(json.serviceType)) ?? 'COMPANION',
    zoneId: textOr(json.zoneId, undefined),
    templateId: textOr(json.templateId, undefined),
    isCustom: json.isCustom === true,
    isUnregistered: json.isUnregistered !== false,
  };
};

/** What was typed outlives the page and the app, until it is entered. */
export const entryDraftCopy = accountCopy('staff_order_entry_v1', readEntryDraft);
