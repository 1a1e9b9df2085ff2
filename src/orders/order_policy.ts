import { callApi, requireJsonObject } from '@/core/network';
import { readInt } from '@/core/values/readers';

/** How long the platform gives buyers and providers for each step of an order. */
export interface OrderPolicy {
  acceptTimeoutHours: number;
  autoConfirmHours: number;
  reviewTimeoutDays: number;
  payTimeoutHours: number;
  hallTimeoutMinutes: number;
  /** Orders without a provider go straight to the hall. */
  homeSelfService: boolean;
}

/** Holds until the backend has answered. */
export const defaultOrderPolicy: OrderPolicy = {
  acceptTimeoutHours: 24,
  autoConfirmHours: 72,
  reviewTimeoutDays: 7,
  payTimeoutHours: 24,
  hallTimeoutMinutes: 60,
  homeSelfService: true,
};

export const fetchOrderPolicy = (): Promise<OrderPolicy> =>
  callApi('GET', '/app/service-orders/policy', '获取订单政策', { read: readOrderPolicy });

export function readOrderPolicy(data: unknown): OrderPolicy {
  const json = requireJsonObject(data, '订单政策格式异常');
  const limit = (name: Exclude<keyof OrderPolicy, 'homeSelfService'>) => {
    const value = readInt(json[name], 0);
    return value >= 1 ? value : defaultOrderPolicy[name];
  };
  return {
    acceptTimeoutHours: limit('acceptTimeoutHours'),
    autoConfirmHours: limit('autoConfirmHours'),
    reviewTimeoutDays: limit('reviewTimeoutDays'),
    payTimeoutHours: limit('payTimeoutHours'),
    hallTimeoutMinutes: limit('hallTimeoutMinutes'),
    homeSelfService: json.homeSelfService === true,
  };
}
