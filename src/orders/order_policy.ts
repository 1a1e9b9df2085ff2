import { callApi, requireJsonObject } from '@/core/network';
import { readInt } from '@/core/values/readers';

/** The platform's rules for new orders. */
export interface OrderPolicy {
  /** How long a provider may take to accept. */
  acceptTimeoutHours: number;
  /** Orders without a provider are published in the hall at once. */
  homeSelfService: boolean;
}

/** Used until the backend has answered. */
export const defaultOrderPolicy: OrderPolicy = {
  acceptTimeoutHours: 24,
  homeSelfService: true,
};

export const fetchOrderPolicy = (): Promise<OrderPolicy> =>
  callApi('GET', '/app/service-orders/policy', '获取订单政策', { read: readOrderPolicy });

export function readOrderPolicy(data: unknown): OrderPolicy {
  const json = requireJsonObject(data, '订单政策格式异常');
  const hours = readInt(json.acceptTimeoutHours, 0);
  return {
    acceptTimeoutHours: hours >= 1 ? hours : defaultOrderPolicy.acceptTimeoutHours,
    homeSelfService: json.homeSelfService === true,
  };
}
