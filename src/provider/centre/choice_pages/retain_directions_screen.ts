import { makeAutoObservable } from 'mobx';
import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import { objectOf, textOf } from '@/core/values/readers';
import { fetchProviderEntitlement, type GraceRecord } from '@/member/centre/provider_entitlement';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { saveRetainedDirections } from '../provider_centre_api';
import type { ServiceAuthorization } from '../provider_record';

/** The last saved choice, which the backend does not return. */
const savedChoice = accountCopy('retained_directions', (stored) => {
  const { graceId, serviceIds } = objectOf(stored);
  return { graceId: textOf(graceId), serviceIds: readTexts(serviceIds) };
});

/** Selects the directions to keep after the quota has shrunk, within the new limits. */
export class RetainDirectionsScreen {
  selected: readonly ServiceAuthorization[] = [];

  constructor(
    readonly scope: ScreenScope,
    readonly grace: GraceRecord,
    readonly services: readonly ServiceAuthorization[],
  ) {
    const saved = savedChoice.read();
    const wished =
      saved?.graceId === grace.id ? services.filter(({ id }) => saved.serviceIds.includes(id)) : services;
    for (const service of wished) {
      if (!this.refusal(service)) this.selected = [...this.selected, service];
    }
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  isSelected(service: ServiceAuthorization) {
    return this.selected.includes(service);
  }

  /** Why the direction exceeds the limits. */
  private refusal({ gameId }: ServiceAuthorization): string | undefined {
    const { targetMaxGames, targetMaxServicesPerGame } = this.grace;
    const gameIds = new Set(this.selected.map((one) => one.gameId));
    if (!gameIds.has(gameId) && gameIds.size >= targetMaxGames) return `最多保留 ${targetMaxGames} 个游戏`;
    const count = this.selected.filter((one) => one.gameId === gameId).length;
    return count < targetMaxServicesPerGame
      ? undefined
      : `每个游戏最多保留 ${targetMaxServicesPerGame} 个服务`;
  }

  toggle(service: ServiceAuthorization) {
    if (this.isSelected(service)) {
      this.selected = this.selected.filter((one) => one !== service);
      return;
    }
    const refusal = this.refusal(service);
    if (refusal) showWarningToast(refusal);
    else this.selected = [...this.selected, service];
  }

  /** Returns whether the choice was saved. */
  async save(): Promise<boolean> {
    const kept = this.services.filter(this.isSelected);
    if (!kept.length) {
      showWarningToast('至少保留一个服务方向');
      return false;
    }
    const save = async () => {
      // Every saved choice changes the version, even if its answer got lost.
      const { grace = this.grace } = await fetchProviderEntitlement();
      await saveRetainedDirections(grace, kept);
      savedChoice.keep({ graceId: grace.id, serviceIds: kept.map(({ id }) => id) });
    };
    return this.scope.succeeds('save', save, { done: '已保存希望保留的服务方向' });
  }
}
