import type { Money } from '@/core/money';

/** A package as one provider sells it. */
export interface ProviderOffer {
  packageTemplateId: string;
  /** The provider's right to offer this service; an order names it. */
  authorizationId: string;
  packageName: string;
  description: string;
  /** In gold beans. */
  price: Money;
  serviceSpec: string;
  gameId: string;
  /** "COMPANION" or "COACHING". */
  serviceType: string;
  /** Where he serves it. */
  zoneIds: string[];
}
