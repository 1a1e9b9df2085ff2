import { makeAutoObservable } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { fetchProviderEntitlement, type ProviderEntitlement } from '@/member/centre/provider_entitlement';
import { groupStatusCounts, type ServiceOrderTab } from '@/orders/order_status';
import { fetchOrderStatusCounts } from '@/orders/orders_api';

/** The figures in a provider's centre, kept in memory for the next visit. */
class CentreFigures {
  entitlement: ProviderEntitlement | undefined;
  orderCounts: Partial<Record<ServiceOrderTab, number>> | undefined;
  private readonly scope = new SessionScope(() => {
    this.entitlement = undefined;
    this.orderCounts = undefined;
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  loadEntitlement() {
    return this.scope.reload('entitlement', fetchProviderEntitlement, (entitlement) => {
      this.entitlement = entitlement;
    });
  }

  loadOrderCounts() {
    const ask = () => fetchOrderStatusCounts('provider');
    return this.scope.reload('orders', ask, (counts) => {
      this.orderCounts = groupStatusCounts(counts, 'provider');
    });
  }
}

export const centreFigures = new CentreFigures();
