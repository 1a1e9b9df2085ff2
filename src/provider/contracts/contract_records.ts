/*
 * Backend JSON about contracts becomes typed records here, and the labels, colours and yes/no
 * answers that pages show are derived from those records. The reader for a contract being signed
 * and the reader for archived ones share the scope reader. They treat the status differently: the
 * first keeps the backend's spelling, the second normalises it to a code, and the checks and the
 * status table compare upper-case codes.
 */
import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { readObjects, readTexts } from '@/core/values/list_readers';
import {
  codeOf,
  exactTextOf,
  type JsonObject,
  readInt,
  readPositiveId,
  readStoredFiles,
  type StoredFile,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';
import { serviceTypeShortLabel } from '@/games/service_types';
import { brandColor } from '@/ui_kit/theme/palette';

/** One kind of service in one game that a contract covers. */
export interface ContractScope {
  gameId: string;
  gameName: string;
  gameIconUrl: string;
  /** Six or eight hexadecimal digits, for `parseHexColor`. */
  themeColor: string;
  serviceType: string;
  zoneNames: string[];
}

/** A contract that is being signed. */
export interface SigningContract {
  id: string;
  contractNo: string;
  /** The status in the backend's spelling. */
  status: string;
  staffCopyUrls: string[];
  /**
   * Ids stay paired with their URLs, because a submission sends the ids. The archive record keeps
   * just the URLs.
   */
  applicantCopies: StoredFile[];
  rejectReason: string;
  /** Sent with every change. The backend refuses an outdated one. */
  version: number;
  scopes: ContractScope[];
}

/** A contract in the archive of a provider. */
export interface ProviderContract {
  contractNo: string;
  /**
   * Undefined, not "", if the backend names no earlier contract.
   */
  previousContractNo?: string;
  contractType: string;
  status: string;
  startTime?: Date;
  endTime?: Date;
  staffCopyUrls: string[];
  applicantCopyUrls: string[];
  submittedTime?: Date;
  reviewedTime?: Date;
  rejectReason: string;
  terminateReason: string;
  scopes: ContractScope[];
  /** "" if there is no deposit record. */
  depositStatus: string;
  depositRequired: Money;
  depositPaid: Money;
  depositForfeited: Money;
  depositRefundable: Money;
  renewalPending: boolean;
  renewalStatus: string;
  /**
   * Can be "" while a renewal is pending. Then isTopUpDue is false even in DEPOSIT_PENDING, as
   * there is no contract number to pay for.
   */
  renewalContractNo: string;
  canRequestRenewal: boolean;
}

/**
 * Blank region names are dropped by readTexts, so the label never shows an empty part between two
 * slashes.
 */
const readContractScope = (json: JsonObject): ContractScope => ({
  gameId: exactTextOf(json.gameId),
  ...textsIn(json, 'gameName', 'gameIconUrl', 'themeColor'),
  serviceType: codeOf(json.serviceType),
  zoneNames: readTexts(json.zoneNames),
});

/** Returns undefined if there is nothing to sign. `message` is the error for unreadable answers. */
export const readSigningContract =
  (message: string) =>
  (data: unknown): SigningContract | undefined => {
    // Having no contract is a normal answer, so it leaves here before requireJsonObject insists on
    // an object.
    if (data === undefined || data === null) return undefined;
    const json = requireJsonObject(data, message);
    // A missing or null status counts as DRAFT, for which takesCopies is true. A version that is
    // not a number, such as "x", becomes 0.
    return {
      id: readPositiveId(json.id, '合同ID'),
      contractNo: exactTextOf(json.contractNo),
      status: exactTextOf(json.status ?? 'DRAFT'),
      staffCopyUrls: readTexts(json.staffAttachmentUrls),
      applicantCopies: readStoredFiles(json.applicantAttachmentOssIds, json.applicantAttachmentUrls),
      rejectReason: textOf(json.rejectReason),
      version: readInt(json.version, 0),
      scopes: readObjects(json.scopes, readContractScope),
    };
  };

/**
 * Status fields go through codeOf, so "deposit_pending" from the backend still matches
 * 'DEPOSIT_PENDING' in isTopUpDue. The two flags accept nothing but a literal true: a missing
 * field, 1 or "true" reads as false, which hides the renewal action rather than offering it
 * wrongly.
 */
export const readProviderContract = (json: JsonObject): ProviderContract => ({
  ...textsIn(json, 'contractNo', 'rejectReason', 'terminateReason', 'renewalContractNo'),
  previousContractNo: textOf(json.previousContractNo) || undefined,
  contractType: codeOf(json.contractType),
  status: codeOf(json.status),
  startTime: readDateTime(json.startTime),
  endTime: readDateTime(json.endTime),
  staffCopyUrls: readTexts(json.staffAttachmentUrls),
  applicantCopyUrls: readTexts(json.applicantAttachmentUrls),
  submittedTime: readDateTime(json.submittedTime),
  reviewedTime: readDateTime(json.reviewedTime),
  scopes: readObjects(json.scopes, readContractScope),
  depositStatus: codeOf(json.depositStatus),
  depositRequired: readYuan(json.depositRequiredAmount),
  depositPaid: readYuan(json.depositPaidAmount),
  depositForfeited: readYuan(json.depositForfeitedAmount),
  depositRefundable: readYuan(json.depositRefundableAmount),
  renewalPending: json.renewalPending === true,
  renewalStatus: codeOf(json.renewalStatus),
  canRequestRenewal: json.canRequestRenewal === true,
});

/** Both sides may still change their copies. */
export const takesCopies = ({ status }: Pick<SigningContract, 'status'>) =>
  ['DRAFT', 'REQUESTED', 'REJECTED'].includes(status);

/** Only the deposit of the renewal is missing. */
export const isTopUpDue = ({ renewalPending, renewalStatus, renewalContractNo }: ProviderContract) =>
  renewalPending && renewalStatus === 'DEPOSIT_PENDING' && renewalContractNo !== '';

/** 星陨纪元 · 陪 · 星海一区 / 星海二区 */
export const contractScopeLabel = ({ gameId, gameName, serviceType, zoneNames }: ContractScope): string =>
  [gameName || `游戏 ${gameId}`, serviceTypeShortLabel(serviceType), zoneNames.join(' / ')]
    .filter(Boolean)
    .join(' · ');

/**
 * Any type other than RENEWAL, including an empty one, is called a service contract.
 */
export const contractKindText = ({ contractType }: Pick<ProviderContract, 'contractType'>) =>
  contractType === 'RENEWAL' ? '续约合同' : '服务合同';

const AMBER = '#f59e0b';
const RED = '#f43f5e';

const statusLooks: Record<string, readonly [text: string, color: string]> = {
  DRAFT: ['签署中', brandColor],
  REQUESTED: ['续约待处理', brandColor],
  PENDING_REVIEW: ['待审核', AMBER],
  DEPOSIT_PENDING: ['待缴保证金', brandColor],
  APPROVED: ['待生效', AMBER],
  ACTIVE: ['生效中', '#22c55e'],
  REJECTED: ['已驳回', RED],
  EXPIRED: ['已到期', brandColor],
  TERMINATED: ['已终止', RED],
};
/**
 * The fallback keeps a status that the table lacks from breaking the page: it shows as 处理中 in the
 * brand colour. Lookups are case-sensitive, so "active" would end up here too.
 */
const lookOf = (status: string) => statusLooks[status] ?? (['处理中', brandColor] as const);

export const contractStatusText = (status: string) => lookOf(status)[0];
export const contractStatusColor = (status: string) => lookOf(status)[1];
