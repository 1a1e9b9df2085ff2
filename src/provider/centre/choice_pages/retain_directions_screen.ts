import { makeAutoObservable } from 'mobx';
import type { GraceRecord } from '@/member/centre/provider_entitlement';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { saveRetainedDirections } from '../provider_centre_api';
import type { ServiceAuthorization } from '../provider_record';

/** What a provider keeps when his quota has shrunk. The choice never grows beyond the new one. */
export class RetainDirectionsScreen {
  selected: readonly ServiceAuthorization[] = [];

  constructor(
    readonly scope: ScreenScope,
    readonly grace: GraceRecord,
    readonly services: readonly ServiceAuthorization[],
  ) {
    for (const service of services) {
      if (!this.refusal(service)) this.selected = [...this.selected, service];
    }
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  isSelected(service: ServiceAuthorization) {
    return this.selected.includes(service);
  }

  /** Why there is no room for one more. */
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

  /** Gives whether the choice was saved. */
  async save(): Promise<boolean> {
    const kept = this.services.filter(this.isSelected);
    if (!kept.length) {
      showWarningToast('至少保留一个服务方向');
      return false;
    }
    return this.scope.succeeds('save', () => saveRetainedDirections(this.grace, kept), {
      done: '已保存希望保留的服务方向',
    });
  }
}
