import { type Money, readYuan } from '@/core/money';
import { callApi, requireJsonObject } from '@/core/network';
import { readObjects, readTexts } from '@/core/values/list_readers';
import { codeOf, type JsonObject, readInt, readPositiveId, textOf, textOr } from '@/core/values/readers';
import { type PackageTemplate, readPackageTemplate } from '../package_template';

/** How the signed-in member of order customer service receives buyers. */
export interface OrderStaffProfile {
  workStatus: string;
  version: number;
  /** How many buyers he looks after now, and how many he can at most. */
  activeTaskCount: number;
  maxActiveTasks: number;
  /** "PLATFORM", or "PERSONAL" for a text of his own. */
  orderWelcomeMode: string;
  orderWelcomeMessage: string | undefined;
  platformWelcomeMessage: string;
  /** What buyers really read. */
  effectiveWelcomeMessage: string;
  offlineReplyMode: string;
  offlineReplyMessage: string | undefined;
  platformOfflineReply: string;
  effectiveOfflineReply: string;
}

/** Refused to everybody else. */
export const fetchOrderStaffProfile = () =>
  callApi('GET', '/app/staff/order/me', '获取订单客服资料', {
    read: (data) => readOrderStaffProfile(requireJsonObject(data, '获取订单客服资料失败：对象格式异常')),
  });

export function readOrderStaffProfile(json: JsonObject): OrderStaffProfile {
  readPositiveId(json.staffId, '客服主键');
  return {
    workStatus: codeOf(json.workStatus),
    version: readInt(json.version, 0),
    activeTaskCount: readInt(json.activeTaskCount, 0),
    maxActiveTasks: readInt(json.maxActiveTasks, 0),
    orderWelcomeMode: codeOf(json.orderWelcomeMode) || 'PLATFORM',
    orderWelcomeMessage: textOr(json.orderWelcomeMessage, undefined),
    platformWelcomeMessage: textOf(json.platformWelcomeMessage),
    effectiveWelcomeMessage: textOf(json.effectiveWelcomeMessage),
    offlineReplyMode: codeOf(json.offlineReplyMode) || 'PLATFORM',
    offlineReplyMessage: textOr(json.offlineReplyMessage, undefined),
    platformOfflineReply: textOf(json.platformOfflineReply),
    effectiveOfflineReply: textOf(json.effectiveOfflineReply),
  };
}

/** What customer service can offer or enter. */
export interface StaffOrderOptions {
  games: { gameId: string; gameName: string }[];
  serviceTypes: string[];
  packages: PackageTemplate[];
  /** For work made for one buyer; none when there is no limit. */
  customMinAmount: Money | undefined;
  customMaxAmount: Money | undefined;
}

/** Without a game there are no packages yet. */
export const fetchStaffOrderOptions = (gameId?: string, serviceType?: string): Promise<StaffOrderOptions> =>
  callApi('GET', '/app/staff/order/options', '获取录单可选项', {
    query: { gameId: gameId || undefined, serviceType: serviceType || undefined },
    read: (data) => {
      const json = requireJsonObject(data, '获取录单可选项失败：对象格式异常');
      const limit = (value: unknown) => (value == null ? undefined : readYuan(value));
      return {
        games: readObjects(json.games, (game) => ({
          gameId: readPositiveId(game.gameId, '游戏主键'),
          gameName: textOf(game.gameName),
        })),
        serviceTypes: readTexts(json.serviceTypes).map(codeOf),
        packages: readObjects(json.packages, (one) => {
          readPositiveId(one.id, '套餐主键');
          return readPackageTemplate(one);
        }),
        customMinAmount: limit(json.customMinAmount),
        customMaxAmount: limit(json.customMaxAmount),
      };
    },
  });
