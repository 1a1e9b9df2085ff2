import { type JsonObject, readFlag, readInt, textOf, textsIn } from '@/core/values/readers';

/** Where the report was started, and what is known about the reported person. */
export interface ReportContext {
  scene: 'HOME' | 'CHAT' | 'ORDER' | 'USER_DETAIL' | 'PROVIDER_DETAIL' | 'POST' | 'COMMENT';
  /** Any id of the reported person. If missing, the form asks for it. */
  account?: string;
  conversationId?: string;
  orderNo?: string;
  sourceType?: 'MOMENT' | 'COMMENT';
  sourceId?: string;
  momentId?: string;
}

/** The reported person, as found by the backend. */
export interface ReportTarget {
  userId: string;
  publicUserId: string;
  username: string;
  nickname: string;
  avatarUrl: string;
  isProvider: boolean;
}

export const readReportTarget = (json: JsonObject): ReportTarget => ({
  ...textsIn(json, 'userId', 'publicUserId', 'username', 'nickname', 'avatarUrl'),
  isProvider: textOf(json.kind).toLowerCase() === 'provider',
});

export interface ReportReason {
  reasonCode: string;
  reasonName: string;
  description: string;
  evidenceMaxCount: number;
  contentRequired: boolean;
  contentMaxLength: number;
  userSubmitTip: string;
}

const within = (value: unknown, max: number) => Math.min(max, Math.max(1, readInt(value, 0)));

export const readReportReason = (json: JsonObject): ReportReason => ({
  ...textsIn(json, 'reasonCode', 'reasonName', 'description', 'userSubmitTip'),
  evidenceMaxCount: within(json.evidenceMaxCount, 9),
  contentRequired: readFlag(json.contentRequired),
  contentMaxLength: within(json.contentMaxLength, 5000),
});
