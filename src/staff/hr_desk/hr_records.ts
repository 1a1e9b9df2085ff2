import { readObjects, readTexts } from '@/core/values/list_readers';
import {
  codeOf,
  type JsonObject,
  objectOf,
  readFlag,
  readInt,
  readStoredFiles,
  requiredText,
  type StoredFile,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';
import { type ProviderContract, readProviderContract } from '@/provider/contracts/contract_records';
import { type ReceptionProfile, readReceptionProfile } from '@/staff/reception/reception_profile';

/** One kind of service in one game, as HR reads it in applications, contracts and archives. */
export interface HrDirection {
  gameName: string;
  serviceType: string;
  zoneNames: string[];
}

export interface HrApplicationIntent extends HrDirection {
  id: string;
  gameId: string;
  gameIconUrl: string;
  reviewStatus: string;
  rejectReason: string;
}

/** An application to become a provider, or to add directions. */
export interface HrApplication {
  id: string;
  applicationNo: string;
  applicantPublicUserId: string;
  applicantNickname: string;
  applicantAvatar: string;
  /** The one direction of an application without intents. */
  intentGameId: string;
  intentGameName: string;
  intentServiceType: string;
  intents: HrApplicationIntent[];
  status: string;
  submittedTime?: Date;
  submitToCommunicationSeconds?: number;
  hasInitialContract: boolean;
  depositPayDeadline?: Date;
  /** Sent with every action. The backend refuses an outdated one. */
  version: number;
}

/** One step in the life of an application. */
export interface HrApplicationLog {
  id: string;
  actionType: string;
  fromStatus: string;
  toStatus: string;
  content: string;
  createTime?: Date;
}

/** A contract as HR prepares it. */
export interface HrContract {
  id: string;
  startTime?: Date;
  endTime?: Date;
  staffCopies: StoredFile[];
  applicantCopyUrls: string[];
  status: string;
  rejectReason: string;
  scopes: HrDirection[];
  /** Sent with every save. The backend refuses an outdated one. */
  version: number;
}

/** The signed-in HR member and their reception settings. */
export interface HrStaffProfile extends ReceptionProfile {
  id: string;
  staffNo: string;
  publicUserId: string;
  nickname: string;
  avatar: string;
  /** The directions to look after; empty for all. */
  scopes: Pick<HrDirection, 'gameName' | 'serviceType'>[];
}

/** The open tasks of the signed-in HR member, and the usual response time. */
export interface HrWorkSummary {
  assignedCount: number;
  communicatingCount: number;
  contractPendingCount: number;
  reviewPendingCount: number;
  depositPendingCount: number;
  activeRelationCount: number;
  /** Undefined without data. */
  averageFirstHandlingSeconds30d?: number;
  firstHandlingSampleCount30d: number;
}

/** A provider looked after by the signed-in HR member. */
export interface HrProviderRelation {
  id: string;
  publicUserId: string;
  nickname: string;
  avatar: string;
  applicationId: string;
  applicationStatus: string;
  gameName: string;
  serviceType: string;
  contractStatus: string;
  contractEndTime?: Date;
  activeContractCount?: number;
  contractExpiring: boolean;
  renewalContractId: string;
  renewalContractNo: string;
  renewalContractStatus: string;
  startedTime?: Date;
  authorizations: HrProviderAuthorization[];
}

export interface HrProviderAuthorization extends HrDirection {
  gameId: string;
  status: string;
  /** The reason for the suspension. */
  suspensionSource: string;
}

/** The file of a provider. */
export interface HrProviderArchive {
  relation: HrProviderRelation;
  providerNo: string;
  displayName: string;
  introduction: string;
  shopName: string;
  shopAnnouncement: string;
  shopTags: string[];
  shopCoverUrl: string;
  shopStatus: string;
  openOrderCount: number;
  openDisputeCount: number;
  contracts: ProviderContract[];
  member?: HrProviderMembership;
}

export interface HrVipLevel {
  vipLevel: number;
  levelName: string;
}

export interface HrProviderMembership extends HrVipLevel {
  vipActive: boolean;
  vipExpireTime?: Date;
  /** The levels that HR may choose. */
  levels: HrVipLevel[];
}

/** The applicant's chat account. */
interface HrApplicantChatTarget {
  publicUserId: string;
  nickname: string;
  avatar: string;
  imUserId: string;
}

const readDirection = (json: JsonObject): HrDirection => ({
  gameName: textOf(json.gameName),
  serviceType: codeOf(json.serviceType),
  zoneNames: readTexts(json.zoneNames),
});

const readIntent = (json: JsonObject): HrApplicationIntent => ({
  ...readDirection(json),
  id: requiredText(json.id, '申请意向ID'),
  gameId: requiredText(json.gameId, '游戏ID'),
  gameIconUrl: textOf(json.gameIconUrl),
  reviewStatus: codeOf(json.reviewStatus),
  rejectReason: textOf(json.rejectReason),
});

export const readHrApplication = (json: JsonObject): HrApplication => ({
  ...textsIn(json, 'applicationNo', 'applicantPublicUserId', 'applicantNickname', 'applicantAvatar'),
  ...textsIn(json, 'intentGameId', 'intentGameName', 'intentServiceType'),
  id: requiredText(json.id, '申请ID'),
  // An unreadable intent fails the whole list.
  intents: Array.isArray(json.intents) ? json.intents.map(readIntent) : [],
  status: codeOf(json.status),
  submittedTime: readDateTime(json.submittedTime),
  submitToCommunicationSeconds: readInt(json.submitToCommunicationSeconds, undefined),
  hasInitialContract: readFlag(json.hasInitialContract),
  depositPayDeadline: readDateTime(json.depositPayDeadline),
  version: readInt(json.version, 0),
});

export const readHrApplicationLog = (json: JsonObject): HrApplicationLog => ({
  ...textsIn(json, 'fromStatus', 'toStatus', 'content'),
  id: requiredText(json.id, '日志ID'),
  actionType: codeOf(json.actionType),
  createTime: readDateTime(json.createTime),
});

function readContractScope(json: JsonObject): HrDirection {
  requiredText(json.gameId, '合同游戏ID');
  return readDirection(json);
}

export const readHrContract = (json: JsonObject): HrContract => ({
  id: requiredText(json.id, '合同ID'),
  startTime: readDateTime(json.startTime),
  endTime: readDateTime(json.endTime),
  staffCopies: readStoredFiles(json.attachmentOssIds, json.attachmentUrls),
  applicantCopyUrls: readTexts(json.applicantAttachmentUrls),
  status: codeOf(json.status),
  rejectReason: textOf(json.rejectReason),
  scopes: readObjects(json.scopes, readContractScope),
  version: readInt(json.version, 0),
});

export const readHrStaffProfile = (json: JsonObject): HrStaffProfile => ({
  ...readReceptionProfile(json, 'onboardingWelcome'),
  ...textsIn(json, 'staffNo', 'publicUserId', 'nickname', 'avatar'),
  id: requiredText(json.id, '员工ID'),
  scopes: readObjects(json.scopes, (scope) => textsIn(scope, 'gameName', 'serviceType')),
});

export const readHrWorkSummary = (json: JsonObject): HrWorkSummary => ({
  assignedCount: readInt(json.assignedCount, 0),
  communicatingCount: readInt(json.communicatingCount, 0),
  contractPendingCount: readInt(json.contractPendingCount, 0),
  reviewPendingCount: readInt(json.reviewPendingCount, 0),
  depositPendingCount: readInt(json.depositPendingCount, 0),
  activeRelationCount: readInt(json.activeRelationCount, 0),
  averageFirstHandlingSeconds30d: readInt(json.averageFirstHandlingSeconds30d, undefined),
  firstHandlingSampleCount30d: readInt(json.firstHandlingSampleCount30d, 0),
});

const readAuthorization = (json: JsonObject): HrProviderAuthorization => ({
  ...readDirection(json),
  ...textsIn(json, 'gameId', 'status', 'suspensionSource'),
});

export const readHrRelation = (json: JsonObject): HrProviderRelation => ({
  ...textsIn(json, 'publicUserId', 'nickname', 'avatar', 'gameName'),
  ...textsIn(json, 'renewalContractId', 'renewalContractNo'),
  id: requiredText(json.id, '关系ID'),
  applicationId: requiredText(json.applicationId, '申请ID'),
  applicationStatus: codeOf(json.applicationStatus),
  serviceType: codeOf(json.serviceType),
  contractStatus: codeOf(json.contractStatus),
  contractEndTime: readDateTime(json.contractEndTime),
  activeContractCount: readInt(json.activeContractCount, undefined),
  contractExpiring: readFlag(json.contractExpiring),
  renewalContractStatus: codeOf(json.renewalContractStatus),
  startedTime: readDateTime(json.startedTime),
  authorizations: readObjects(json.authorizations, readAuthorization),
});

const readVipLevel = (json: JsonObject): HrVipLevel => ({
  vipLevel: readInt(json.vipLevel, 0),
  levelName: textOf(json.levelName),
});

const readMembership = (json: JsonObject): HrProviderMembership => ({
  ...readVipLevel(json),
  vipActive: readFlag(json.vipActive),
  vipExpireTime: readDateTime(json.vipExpireTime),
  levels: readObjects(json.levels, readVipLevel),
});

export const readHrProviderArchive = (json: JsonObject): HrProviderArchive => ({
  ...textsIn(json, 'providerNo', 'displayName', 'introduction'),
  ...textsIn(json, 'shopName', 'shopAnnouncement', 'shopCoverUrl', 'shopStatus'),
  relation: readHrRelation(objectOf(json.relation)),
  shopTags: readTexts(json.shopTags),
  openOrderCount: readInt(json.openOrderCount, 0),
  openDisputeCount: readInt(json.openDisputeCount, 0),
  contracts: readObjects(json.contracts, readProviderContract),
  member: readObjects([json.member], readMembership)[0],
});

export const readHrChatTarget = (json: JsonObject): HrApplicantChatTarget => ({
  ...textsIn(json, 'publicUserId', 'nickname', 'avatar'),
  imUserId: requiredText(json.imUserId, '申请人资料'),
});
