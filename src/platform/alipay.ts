import { objectOf, textOf } from '@/core/values/readers';
import { callHost } from './host_channels';

/** Opens Alipay with an order signed by the backend. Returns the `resultStatus`. */
export async function payInAlipay(order: string): Promise<string> {
  const answer = await callHost('kelvaro/alipay', 'pay', { order });
  return textOf(objectOf(answer).resultStatus);
}
