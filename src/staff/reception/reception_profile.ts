import { codeOf, type JsonObject, readInt, textOf } from '@/core/values/readers';

/** An automatic message in the name of a staff member. */
export interface ReceptionText {
  /** The personal text is used, not the platform's. */
  isOwn: boolean;
  /** May exist without being used. */
  ownText: string;
  platformText: string;
  /** The text that is sent. */
  sentText: string;
}

/** Sent when a reception begins, or when someone writes while the staff member is offline. */
export type ReceptionTextKind = 'welcome' | 'offlineReply';

/** The reception settings of a staff member. */
export interface ReceptionProfile extends Record<ReceptionTextKind, ReceptionText> {
  workStatus: string;
  version: number;
  /** The current and the maximum number of people; a maximum of 0 means no limit. */
  activeTaskCount: number;
  maxActiveTasks: number;
}

/** The two desks use different field names for the welcome text. */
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
