import { type Money, readYuan } from '@/core/money';
import { readDistinctTexts } from '@/core/values/list_readers';
import { type JsonObject, textsIn } from '@/core/values/readers';

/** A package defined by the platform. Providers sell it, and customer service offers it. */
export interface PackageTemplate {
  id: string;
  packageName: string;
  description: string;
  price: Money;
  serviceSpec: string;
  groupId: string;
  groupName: string;
  /** The regions where it is sold; empty for all. */
  zoneIds: string[];
}

export const readPackageTemplate = (json: JsonObject): PackageTemplate => ({
  ...textsIn(json, 'id', 'packageName', 'description', 'serviceSpec', 'groupId', 'groupName'),
  price: readYuan(json.price),
  zoneIds: readDistinctTexts(json.zoneIds),
});
