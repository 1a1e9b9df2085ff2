import type { Money } from '@/core/money';

/** A package as sold by one provider. */
export interface ProviderOffer {
  packageTemplateId: string;
  /** The provider's authorization for this service, which an order must contain. */
  authorizationId: string;
  packageName: string;
  description: string;
  /** In gold beans. */
  price: Money;
  serviceSpec: string;
  gameId: string;
  /** "COMPANION" or "COACHING". */
  serviceType: string;
  /** The regions where the provider offers it. */
  zoneIds: string[];
}
