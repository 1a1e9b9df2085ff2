import type { Money } from '@/core/money';
import { callApi, requireJsonList, requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { readPayChannels } from '../payments/pay_channel';
import { readGoldBeanTier, readIapRechargeOrder, readRechargeOrder } from './recharge_order';

const readOrder = (data: unknown) => readRechargeOrder(requireJsonObject(data, '充值订单格式异常'));
const readIapOrder = (data: unknown) => readIapRechargeOrder(requireJsonObject(data, '金豆订单格式异常'));

export const loadRechargeChannels = () =>
  callApi('GET', '/app/wallet/recharge/channels', '获取充值通道', {
    query: { platform: platformName() },
    read: (data) => readPayChannels(requireJsonList(data, '充值通道格式异常')),
  });

export const createRechargeOrder = (amountCents: Money, payChannel: string) =>
  callApi('POST', '/app/wallet/recharge/create', '创建充值订单', {
    ifLost: 'fail',
    body: { amountCents, payChannel, platform: platformName() },
    read: readOrder,
  });

export const queryRecharge = (orderNo: string) =>
  callApi('GET', `/app/wallet/recharge/${encodeURIComponent(orderNo)}`, '查询充值结果', { read: readOrder });

export const loadGoldBeanTiers = () =>
  callApi('GET', '/app/wallet/iap/products', '获取金豆档位', {
    read: (data) => readObjects(data, readGoldBeanTier).filter(({ productId }) => productId),
  });

export const createIapOrder = (appleProductId: string) =>
  callApi('POST', '/app/wallet/iap/order', '创建金豆充值订单', {
    ifLost: 'fail',
    body: { appleProductId },
    read: readIapOrder,
  });

export const verifyIapReceipt = (orderNo: string, receiptData: string, transactionId: string) =>
  callApi('POST', '/app/wallet/iap/verify', '金豆充值验单', {
    ifLost: 'fail',
    body: { orderNo, receiptData, transactionId: textOf(transactionId) || undefined },
    encryptRequest: true,
    read: readIapOrder,
  });
