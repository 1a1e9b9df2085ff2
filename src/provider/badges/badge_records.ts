import { backendNow } from '@/core/values/backend_time';
import { readObjects, readOptionalId, requireList } from '@/core/values/list_readers';
import {
  codeOf,
  isJsonObject,
  type JsonObject,
  readFlag,
  readInt,
  readStoredFiles,
  type StoredFile,
  textOf,
  textOr,
  valueIn,
} from '@/core/values/readers';
import { formatDateTime, readDateTime } from '@/core/values/times';

export type BadgeGroup = 'identity' | 'skill' | 'other';

/** A badge ("勋章") with the user's own state. */
export interface Badge {
  id: string;
  badgeCode: string;
  badgeName: string;
  shortName: string;
  group: BadgeGroup;
  iconUrl: string;
  themeColor: string;
  userSummary: string;
  userDescription: string;
  obtainDescription: string;
  earnedMessage: string;
  /** Earned automatically, granted by the platform, on application, or both of the latter. */
  acquisitionMode: 'auto' | 'manual' | 'apply' | 'hybrid' | 'unknown';
  /** The service that a provider must be authorized for, such as "COACHING"; "" for none. */
  requiresServiceType: string;
  applicationEnabled: boolean;
  /** For `readBadgeFormFields`. */
  applicationSchema: unknown;
  evidenceMinCount: number;
  evidenceMaxCount: number;
  validityType: string;
  validityDays?: number;
  fixedExpireTime?: Date;
  sort: number;

  /** In upper case, such as "EARNED" or "PENDING". */
  myStatus: string;
  userBadgeId?: string;
  obtainedTime?: Date;
  expireTime?: Date;
  /** As stored by the backend. `isWorn` tells whether it is visible. */
  worn: boolean;
  credentialLabel: string;
  rankCredentials: RankCredential[];
  pendingApplicationId?: string;
  pendingApplicationVersion?: number;
  /** The photos of the approved application. */
  approvedPhotos: StoredFile[];
  /** The reason of the latest refusal, or "". Undefined if the application was not refused. */
  refusal?: string;
  /** Why the required service is missing. Undefined if the user is eligible. */
  ineligibleReason?: string;
}

export interface RankCredential {
  serviceType: string;
  rankLabel: string;
}

interface UserBadge {
  userBadgeId?: string;
  badgeId?: string;
  status: string;
  obtainedTime?: Date;
  effectiveTime?: Date;
  expireTime?: Date;
  worn: boolean;
  credentialLabel: string;
  rankCredentials: RankCredential[];
}

interface BadgeApplication {
  id?: string;
  badgeId?: string;
  badgeCode: string;
  status: string;
  rejectReason: string;
  version: number;
  photos: StoredFile[];
}

/** Small whole numbers are seconds, large ones milliseconds. */
function readBadgeTime(value: unknown): Date | undefined {
  const epoch = readInt(value, undefined);
  return readDateTime(epoch !== undefined && epoch <= 999_999_999_999 ? epoch * 1000 : value);
}

const groups: Record<string, BadgeGroup> = { IDENTITY: 'identity', SKILL: 'skill' };
const modes: Record<string, Badge['acquisitionMode']> = {
  AUTO: 'auto',
  MANUAL: 'manual',
  APPLY: 'apply',
  HYBRID: 'hybrid',
};

export const readBadge = (json: JsonObject): Badge => ({
  id: readOptionalId(json.id) ?? '',
  badgeCode: textOf(valueIn(json, 'badgeCode')),
  badgeName: textOr(valueIn(json, 'badgeName'), '未命名勋章'),
  shortName: textOf(valueIn(json, 'shortName')),
  group: groups[codeOf(valueIn(json, 'groupType'))] ?? 'other',
  iconUrl: textOf(valueIn(json, 'iconUrl')),
  themeColor: textOf(valueIn(json, 'themeColor')),
  userSummary: textOf(valueIn(json, 'userSummary')),
  userDescription: textOf(valueIn(json, 'userDescription')),
  obtainDescription: textOf(valueIn(json, 'obtainDescription')),
  earnedMessage: textOf(valueIn(json, 'earnedMessage')),
  acquisitionMode: modes[codeOf(valueIn(json, 'acquisitionMode'))] ?? 'unknown',
  requiresServiceType: codeOf(valueIn(json, 'requiresServiceType')),
  applicationEnabled: readFlag(valueIn(json, 'applicationEnabled')),
  applicationSchema: valueIn(json, 'applicationSchema', 'applicationSchemaJson'),
  evidenceMinCount: readInt(valueIn(json, 'evidenceMinCount'), 0),
  evidenceMaxCount: readInt(valueIn(json, 'evidenceMaxCount'), 6),
  validityType: codeOf(valueIn(json, 'validityType')) || 'PERMANENT',
  validityDays: readInt(valueIn(json, 'validityDays'), undefined),
  fixedExpireTime: readBadgeTime(valueIn(json, 'fixedExpireTime')),
  sort: readInt(json.sort, 0),
  myStatus: codeOf(valueIn(json, 'myStatus')),
  userBadgeId: readOptionalId(valueIn(json, 'userBadgeId')),
  obtainedTime: readBadgeTime(valueIn(json, 'obtainedTime')),
  expireTime: readBadgeTime(valueIn(json, 'expireTime')),
  worn: readFlag(json.worn),
  credentialLabel: textOf(valueIn(json, 'credentialLabel')),
  rankCredentials: [],
  pendingApplicationId: readOptionalId(valueIn(json, 'pendingApplicationId')),
  pendingApplicationVersion: readInt(
    valueIn(json, 'pendingApplicationVersion', 'applicationVersion'),
    undefined,
  ),
  approvedPhotos: [],
});

/** Merges a nested badge into its record. The record's own fields take precedence. */
const withBadge = (json: JsonObject): JsonObject =>
  isJsonObject(json.badge) ? { ...json.badge, badgeId: json.badge.id, ...json } : json;

export function readUserBadge(entry: JsonObject): UserBadge {
  const json = withBadge(entry);
  const ownId = valueIn(json, 'userBadgeId');
  return {
    userBadgeId: readOptionalId(ownId ?? json.id),
    badgeId: readOptionalId(valueIn(json, 'badgeId') ?? (ownId === undefined ? undefined : json.id)),
    status: codeOf(json.status),
    obtainedTime: readBadgeTime(valueIn(json, 'obtainedTime')),
    effectiveTime: readBadgeTime(valueIn(json, 'effectiveTime')),
    expireTime: readBadgeTime(valueIn(json, 'expireTime')),
    worn: readFlag(json.worn),
    credentialLabel: textOf(valueIn(json, 'credentialLabel')),
    rankCredentials: readObjects(requireList(json.rankCredentials, '段位'), (credential) => ({
      serviceType: textOf(credential.serviceType),
      rankLabel: textOf(credential.rankLabel),
    })),
  };
}

export function readBadgeApplication(entry: JsonObject): BadgeApplication {
  const json = withBadge(entry);
  const { evidenceOssIds, evidenceUrls } = json;
  return {
    id: readOptionalId(valueIn(json, 'id', 'applicationId')),
    badgeId: readOptionalId(valueIn(json, 'badgeId')),
    badgeCode: textOf(valueIn(json, 'badgeCode')),
    status: codeOf(json.status),
    rejectReason: textOf(valueIn(json, 'rejectReason')),
    version: readInt(json.version, 0),
    photos: readStoredFiles(evidenceOssIds, evidenceUrls).filter(({ url }) => url),
  };
}

const REVIEWING = ['PENDING', 'APPLYING', 'REVIEWING', 'UNDER_REVIEW'];
const BLOCKED = ['SUSPENDED', 'REVOKED', 'EXPIRED', 'DISABLED', 'INACTIVE'];

export const isPending = ({ status }: BadgeApplication) => [...REVIEWING, 'SUBMITTED'].includes(status);
export const isApproved = ({ status }: BadgeApplication) => status === 'APPROVED';

interface BadgeState {
  userBadge?: UserBadge;
  pending?: BadgeApplication;
  approved?: BadgeApplication;
  latest?: BadgeApplication;
  ineligibleReason?: string;
}

/** Merges a catalogue badge with the user's badge and application. */
export function mergeBadge(
  badge: Badge,
  { userBadge, pending, approved, latest, ineligibleReason }: BadgeState,
): Badge {
  return {
    ...badge,
    ...(pending && {
      myStatus: 'PENDING',
      pendingApplicationId: pending.id,
      pendingApplicationVersion: pending.version,
    }),
    ...(userBadge && {
      myStatus: statusOf(userBadge),
      userBadgeId: userBadge.userBadgeId,
      obtainedTime: userBadge.obtainedTime ?? badge.obtainedTime,
      expireTime: userBadge.expireTime ?? badge.expireTime,
      worn: userBadge.worn && isValid(userBadge),
      credentialLabel: userBadge.credentialLabel || badge.credentialLabel,
      rankCredentials: userBadge.rankCredentials,
    }),
    approvedPhotos: approved?.photos ?? [],
    refusal: latest?.status === 'REJECTED' ? latest.rejectReason : undefined,
    ineligibleReason,
  };
}

/** The backend does not mark badges as expired. */
function statusOf(userBadge: UserBadge): string {
  if (isValid(userBadge)) return 'EARNED';
  return userBadge.status === 'ACTIVE' ? 'EXPIRED' : userBadge.status;
}

/** `backendNow` is an estimate, so a badge that was approved just now may seem to start in the future. */
const CLOCK_TOLERANCE_MS = 60_000;

function isValid({ status, effectiveTime, expireTime }: UserBadge): boolean {
  const now = backendNow();
  const [begin, end] = [effectiveTime?.getTime() ?? now, expireTime?.getTime() ?? Number.POSITIVE_INFINITY];
  return status === 'ACTIVE' && begin <= now + CLOCK_TOLERANCE_MS && now < end;
}

const groupOrder: BadgeGroup[] = ['identity', 'skill', 'other'];

export const compareBadges = (a: Badge, b: Badge): number =>
  groupOrder.indexOf(a.group) - groupOrder.indexOf(b.group) || a.sort - b.sort;

/** The user has the badge but may not use it now. */
export const isBlocked = ({ userBadgeId, myStatus }: Badge): boolean =>
  userBadgeId !== undefined && BLOCKED.includes(myStatus);

export const isHeld = (badge: Badge): boolean =>
  badge.userBadgeId !== undefined && !isBlocked(badge) && !REVIEWING.includes(badge.myStatus);

/** The photo badge is shown on the cover. Its photos can be renewed. */
export const isPhotoBadge = ({ badgeCode }: Pick<Badge, 'badgeCode'>): boolean =>
  badgeCode.toLowerCase() === 'avatar';

export const isWearable = (badge: Badge): boolean => isHeld(badge) && !isPhotoBadge(badge);

export const isWorn = (badge: Badge): boolean => isWearable(badge) && badge.worn;

export function canApply(badge: Badge): boolean {
  if (isHeld(badge) && !isPhotoBadge(badge)) return false;
  if (badge.pendingApplicationId || badge.ineligibleReason) return false;
  if (badge.requiresServiceType && isBlocked(badge)) return false;
  return badge.applicationEnabled && ['apply', 'hybrid'].includes(badge.acquisitionMode);
}

export function validityText({ validityType, validityDays, fixedExpireTime }: Badge): string {
  if (['PERMANENT', 'FOREVER'].includes(validityType)) return '永久有效';
  if (['FIXED', 'FIXED_TIME'].includes(validityType) && fixedExpireTime) {
    return `至 ${formatDateTime(fixedExpireTime)}`;
  }
  if (validityDays === undefined) return '以平台规则为准';
  return ['DAYS', 'FIXED_DAYS'].includes(validityType) ? `获得后 ${validityDays} 天` : `${validityDays} 天`;
}

const serviceLimits: Record<string, string> = {
  '': '不限服务类型',
  COACHING: '仅限「练」',
  COMPANION: '仅限「陪」',
};

export const serviceLimitText = ({ requiresServiceType }: Badge): string =>
  serviceLimits[requiresServiceType] ?? requiresServiceType;
