import { type Money, readYuan } from '@/core/money';
import { callApi, requireJsonObject } from '@/core/network';
import { readObjects, readTexts } from '@/core/values/list_readers';
import { codeOf, readPositiveId, textOf } from '@/core/values/readers';
import { type PackageTemplate, readPackageTemplate } from '../package_template';

/** The games and packages that customer service can offer. */
export interface StaffOrderOptions {
  games: { gameId: string; gameName: string }[];
  serviceTypes: string[];
  packages: PackageTemplate[];
  /** The minimum price of a custom offer; undefined if there is none. */
  customMinAmount: Money | undefined;
  customMaxAmount: Money | undefined;
}

/** Packages are only included with a game. */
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
