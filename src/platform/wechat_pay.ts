import { objectOf, readInt, textOf } from '@/core/values/readers';
import { callHost, onHostCall, type WeChatPayment } from './host_channels';

/** The WeChat app pays an order prepared by the backend. The result follows as a separate event. */
const CHANNEL = 'kelvaro/wechat_pay';

/** Registers this app with WeChat. The link leads back into the app, and only iOS needs it. */
export async function registerWithWeChat(appId: string, universalLink: string): Promise<boolean> {
  return (await callHost(CHANNEL, 'register', { appId, universalLink })) === true;
}

/** Opens WeChat. Returns false if that fails. */
export const openWeChatPay = async (payment: WeChatPayment): Promise<boolean> =>
  (await callHost(CHANNEL, 'pay', payment)) === true;

/** Code 0 means paid, -2 cancelled by the user. */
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
