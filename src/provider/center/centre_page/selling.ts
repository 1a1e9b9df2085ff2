import { explainListingFailure, showEntitlementDialog } from '@/orders/explain_refusal';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ProviderPackage, ServiceAuthorization } from '../provider_record';
import { vipLabelOf, waitsForLevel, zoneOptionsOf } from '../provider_rules';
import { providerCentreStore, saveOrderRegions, setPackageListing } from '../provider_service';
import { openZonePicker } from './zone_picker';

const packageKey = ({ authorizationId, id }: ProviderPackage) => `listing:${authorizationId}#${id}`;
const regionsKey = ({ id }: ServiceAuthorization) => `regions:${id}`;

/** What a provider sells, and in which regions. */
export class Selling {
  constructor(private readonly scope: ScreenScope) {}

  isListing(offer: ProviderPackage) {
    return this.scope.isBusy(packageKey(offer));
  }

  /** Takes a package off sale, or puts it back. */
  async toggleListing(offer: ProviderPackage) {
    const { authorizationId, id, vipLocked } = offer;
    const listed = !offer.listed;
    const level = vipLabelOf(offer);
    if (listed && waitsForLevel(offer)) {
      return showEntitlementDialog('权益等级不足', `这个套餐需要${level}及以上，升级或续费权益后会自动上架`);
    }
    const listedText = vipLocked ? `已恢复，升级到${level}后会自动上架` : '已打开，买家可以下单这个套餐了';
    await this.scope.act(packageKey(offer), async () => {
      try {
        await providerCentreStore.change(() => setPackageListing(authorizationId, id, listed));
      } catch (error) {
        if (await explainListingFailure(error)) return;
        throw error;
      }
      if (this.scope.isShown) {
        showSuccessToast(listed ? listedText : '已关闭，买家看不到这个套餐，大厅也不再推送');
      }
    });
  }

  isSavingRegions(authorization: ServiceAuthorization) {
    return this.scope.isBusy(regionsKey(authorization));
  }

  async editRegions(authorization: ServiceAuthorization) {
    const { id, gameName, serviceType, zoneIds } = authorization;
    const zones = zoneOptionsOf(authorization);
    if (this.isSavingRegions(authorization) || !zones.length) return;
    const service = serviceType === 'COMPANION' ? '陪玩' : '陪练';
    const title = `${gameName || '未知游戏'} · ${service}区服`;
    const chosen = await openZonePicker({ title, zones, zoneIds });
    const ids = zones.map((zone) => zone.id).filter((zoneId) => chosen?.has(zoneId));
    if (!ids.length) return;
    const save = () => providerCentreStore.change(() => saveOrderRegions(id, ids));
    await this.scope.act(regionsKey(authorization), save, { done: '接单区服已更新' });
  }
}
