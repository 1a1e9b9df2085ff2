import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, objectOf, textOf, textsIn } from '@/core/values/readers';
import { callHost, HostError, onHostCall, type PurchaseState, type StorePurchase } from './host_channels';

/** Purchases in the App Store. iOS only: callers check the platform first. */
const CHANNEL = 'kelvaro/store_kit';

interface StoreProduct {
  id: string;
  /** As formatted by the App Store, such as "¥6.00". */
  price: string;
}

export const isStoreAvailable = async (): Promise<boolean> =>
  (await callHost(CHANNEL, 'isAvailable')) === true;

/** Returns those products that the App Store knows. */
export async function findStoreProducts(ids: readonly string[]): Promise<StoreProduct[]> {
  return readObjects(await callHost(CHANNEL, 'findProducts', { ids }), (product) => ({
    id: textOf(product.id),
    price: textOf(product.price),
  }));
}

/** Shows the App Store's payment sheet; returns false if that fails. The result follows as an update. */
export const startPurchase = async (productId: string, accountToken: string | undefined): Promise<boolean> =>
  (await callHost(CHANNEL, 'buy', { productId, accountToken })) === true;

/** The App Store delivers a purchase again and again until it is finished. */
export async function finishPurchase({ transactionId }: StorePurchase): Promise<void> {
  await callHost(CHANNEL, 'finish', { transactionId });
}

/** Makes the App Store deliver earlier purchases again. */
export async function restorePurchases(): Promise<void> {
  await callHost(CHANNEL, 'restore');
}

interface StoreListener {
  onPurchases(purchases: StorePurchase[]): void;
  onFailure(error: HostError): void;
}

const listeners = new Set<StoreListener>();

onHostCall(CHANNEL, 'onPurchases', (args) => {
  if (!listeners.size) return false;
  const purchases = readObjects(args, readPurchase);
  for (const listener of listeners) listener.onPurchases(purchases);
  return true;
});

onHostCall(CHANNEL, 'onFailure', (args) => {
  const { code, message } = objectOf(args);
  const error = new HostError(textOf(code), textOf(message));
  for (const listener of listeners) listener.onFailure(error);
  return true;
});

/** Calls back for every purchase, starting with unfinished ones. Returns an unsubscribe function. */
export function listenToStore(listener: StoreListener): () => void {
  listeners.add(listener);
  callHost(CHANNEL, 'findUnfinished').then(
    (found) => {
      const purchases = readObjects(found, readPurchase);
      if (purchases.length && listeners.has(listener)) listener.onPurchases(purchases);
    },
    (error) => {
      if (listeners.has(listener)) listener.onFailure(error);
    },
  );
  return () => listeners.delete(listener);
}

const readPurchase = (json: JsonObject): StorePurchase => ({
  ...textsIn(json, 'productId', 'transactionId', 'serverReceipt', 'localReceipt'),
  state: textOf(json.state) as PurchaseState,
});
