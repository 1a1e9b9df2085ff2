import { elemTypes } from '@/platform/chat_sdk/records';
import type { ImMessageKind } from './chat_message';

/** The kinds by number of the chat service. System messages have several numbers. */
export const elemTypeOf: Partial<Record<ImMessageKind, number>> = {
  text: elemTypes.text,
  custom: elemTypes.custom,
  image: elemTypes.image,
  voice: elemTypes.sound,
  video: elemTypes.video,
  file: elemTypes.file,
  face: elemTypes.face,
  merger: elemTypes.merged,
};

const kinds = new Map(Object.entries(elemTypeOf).map(([kind, type]) => [type, kind as ImMessageKind]));

export const kindOfElem = (elemType: number): ImMessageKind => kinds.get(elemType) ?? 'system';
