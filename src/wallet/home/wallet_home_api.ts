import { callApi } from '@/core/network';

export const openWallet = () => callApi('POST', '/app/wallet/open', '开通钱包');
