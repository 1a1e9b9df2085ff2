import { objectOf, readInt, textOf } from '@/core/values/readers';
import { callHost, onHostCall, type WeChatPayment } from './host_channels';

/** The WeChat app pays what the backend has prepared there. Its answer comes by a call of its own. */
const CHANNEL = 'kelvaro/wechat_pay';

/** Tells WeChat who asks. Only iOS needs the link that leads back into the app. */
export async function registerWithWeChat(appId: string, universalLink: string): Promise<boolean> {
  return (await callHost(CHANNEL, 'register', { appId, universalLink })) === true;
}

/** Opens WeChat; false when it would not. */
export const openWeChatPay = async (payment: WeChatPayment): Promise<boolean> =>
  (await callHost(CHANNEL, 'pay', payment)) === true;

/** Code 0 is paid, -2 cancelled by the user. */
export interface WeChatPayAnswer {
  code: number;
  message: string;
}

export function onWeChatPayAnswer(listener: (answer: WeChatPayAnswer) => void): () => void {
  return onHostCall(CHANNEL, 'onPayAnswer', (args) => {
    const { errCode, errStr } = objectOf(args);
    listener({ code: readInt(errCode, -1), message: textOf(errStr) });
    return true;
  });
}
