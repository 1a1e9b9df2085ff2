import { ApiError, callApi, requireJsonObject } from '../network';
import { activeAccountId } from '../storage/cache_store';
import { readPositiveId, textOr } from '../values/readers';

/** What the signed-in account is, and whether it may become a provider. */
export interface StaffCapabilities {
  /** It belongs to the platform's own staff. */
  staff: boolean;
  realNameVerified: boolean;
  walletActive: boolean;
  providerApplicationAllowed: boolean;
  /** There is one even while applying is allowed. */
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

const askIsStaff = remembered(120_000, async () => (await fetchStaffCapabilities()).staff);

/** Whether this is an account of the platform's staff; undefined when nobody could tell. */
export const isStaffAccount = (): Promise<boolean | undefined> => askIsStaff().catch(() => undefined);

const askHasOrderStaffProfile = remembered(300_000, async () => {
  try {
    await callApi('GET', '/app/staff/order/me', '获取订单客服资料', {
      read: (data) => readPositiveId(requireJsonObject(data).staffId, '客服主键'),
    });
    return true;
  } catch (error) {
    // The backend refuses everybody who is none. Without its word nothing is known.
    if (error instanceof ApiError && error.code !== undefined) return false;
    throw error;
  }
});

/** Whether this account receives buyers as order customer service. */
export const hasOrderStaffProfile = (): Promise<boolean> => askHasOrderStaffProfile().catch(() => false);

/** Keeps the last answer for `lifetime` milliseconds, for the account that was active when it was asked. */
function remembered(lifetime: number, ask: () => Promise<boolean>): () => Promise<boolean> {
  let last: { accountId?: string; answer: boolean; until: number } | undefined;
  return async () => {
    const accountId = activeAccountId();
    if (last && last.accountId === accountId && performance.now() < last.until) return last.answer;
    const answer = await ask();
    last = { accountId, answer, until: performance.now() + lifetime };
    return answer;
  };
}
