import { codeOf, type JsonObject, readInt, textOf } from '@/core/values/readers';

/** A text that is sent by itself in the name of a member of staff. */
export interface ReceptionText {
  /** It is his own, not the platform's. */
  isOwn: boolean;
  /** He may have one without using it. */
  ownText: string;
  platformText: string;
  /** What people really read. */
  sentText: string;
}

/** The two texts: for whom somebody begins to look after, and for whoever writes while he is away. */
export type ReceptionTextKind = 'welcome' | 'offlineReply';

/** How a member of staff receives those who come to him. */
export interface ReceptionProfile extends Record<ReceptionTextKind, ReceptionText> {
  workStatus: string;
  version: number;
  /** How many people he looks after now, and how many he can at most; 0 when there is no limit. */
  activeTaskCount: number;
  maxActiveTasks: number;
}

/** The desks call their welcome by different names. */
export const readReceptionProfile = (
  json: JsonObject,
  welcome: 'orderWelcome' | 'onboardingWelcome',
): ReceptionProfile => ({
  workStatus: codeOf(json.workStatus),
  version: readInt(json.version, 0),
  activeTaskCount: readInt(json.activeTaskCount, 0),
  maxActiveTasks: readInt(json.maxActiveTasks, 0),
  welcome: {
    isOwn: codeOf(json[`${welcome}Mode`]) === 'PERSONAL',
    ownText: textOf(json[`${welcome}Message`]),
    platformText: textOf(json.platformWelcomeMessage),
    sentText: textOf(json.effectiveWelcomeMessage),
  },
  offlineReply: {
    isOwn: codeOf(json.offlineReplyMode) === 'PERSONAL',
    ownText: textOf(json.offlineReplyMessage),
    platformText: textOf(json.platformOfflineReply),
    sentText: textOf(json.effectiveOfflineReply),
  },
});
