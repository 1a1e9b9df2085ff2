import { ApiError, callApi, requireJsonObject } from '../network';
import { accountCopy } from '../storage/device_copy';
import { readPositiveId, textOr } from '../values/readers';
import { withTimeout } from '../values/tasks';
import { SessionScope } from './session_scope';

/** The roles of the signed-in account, and whether it may become a provider. */
export interface StaffCapabilities {
  /** Whether the account belongs to the platform's staff. */
  staff: boolean;
  realNameVerified: boolean;
  walletActive: boolean;
  providerApplicationAllowed: boolean;
  /** Can be set even if the account may apply. */
  providerApplicationBlockReason: string;
}

export const fetchStaffCapabilities = (): Promise<StaffCapabilities> =>
  callApi('GET', '/app/staff/capabilities', '核验大神申请资格', { read: readStaffCapabilities });

export function readStaffCapabilities(data: unknown): StaffCapabilities {
  const json = requireJsonObject(data, '申请资格格式异常');
  const staff = json.staff === true;
  const realNameVerified = json.realNameVerified === true;
  return {
    staff,
    realNameVerified,
    walletActive: json.walletActive === true,
    providerApplicationAllowed: json.providerApplicationAllowed === true,
    providerApplicationBlockReason: textOr(
      json.providerApplicationBlockReason,
      blockReason(staff, realNameVerified),
    ),
  };
}

function blockReason(staff: boolean, realNameVerified: boolean): string {
  if (staff) return '平台客服不能申请成为大神';
  return realNameVerified ? '当前暂不能提交大神申请' : '请先完成实名认证';
}

export const fetchIsProvider = (): Promise<boolean> =>
  callApi('GET', '/app/provider/identity', '获取大神身份', {
    read: (data) => data === 1 || String(data).toLowerCase() === 'true',
  });

const scope = new SessionScope();

const lastKnownStaff = accountCopy('is_staff_v1', (stored) => stored === true);

/** Whether this is a staff account. Falls back to the last known answer after `patience` milliseconds. */
export async function isStaffAccount(patience: number): Promise<boolean> {
  const request = scope.recent('capabilities', 120_000, fetchStaffCapabilities).then(({ staff }) => {
    lastKnownStaff.keep(staff);
    return staff;
  });
  return withTimeout(request, patience).catch(() => lastKnownStaff.read() ?? false);
}

/** Whether this account may receive buyers. Throws if that is unknown. */
export const receivesBuyers = async (): Promise<boolean> => {
  const { staff } = await scope.recent('capabilities', 120_000, fetchStaffCapabilities);
  return staff && scope.recent('orderStaff', 300_000, askHasOrderStaffProfile);
};

/** Asks the backend whether this account has a profile as order staff. Throws without an answer. */
export async function askHasOrderStaffProfile(): Promise<boolean> {
  try {
    await callApi('GET', '/app/staff/order/me', '获取订单客服资料', {
      read: (data) => readPositiveId(requireJsonObject(data).staffId, '客服主键'),
    });
    return true;
  } catch (error) {
    // 403 means "not a staff member". Any other error leaves the question open.
    if (error instanceof ApiError && error.code === 403) return false;
    throw error;
  }
}
