import { callApi } from '@/core/network';
import { exactTextOf, objectOf } from '@/core/values/readers';
import { WalletKycState } from '../wallet_status';

interface RealNameRequest {
  realName: string;
  idCard: string;
  /** The id of the uploaded photo, if photos are required. */
  idCardFrontOss?: string;
  idCardBackOss?: string;
}

interface KycResult {
  status: WalletKycState;
  message: string;
}

export const submitKycRequest = (body: RealNameRequest): Promise<KycResult> =>
  callApi('POST', '/app/wallet/kyc/submit', '提交实名认证', {
    ifLost: 'fail',
    body,
    encryptRequest: true,
    read: readKycResult,
  });

/** Any unknown status counts as pending. */
export function readKycResult(data: unknown): KycResult {
  const { status, message } = objectOf(data);
  const { approved, rejected, pending } = WalletKycState;
  const verdicts: Record<string, WalletKycState> = { 1: approved, 2: rejected };
  return { status: verdicts[exactTextOf(status)] ?? pending, message: exactTextOf(message) };
}
