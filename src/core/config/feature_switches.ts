import { observable, observableRef, reaction } from 'mobx';
import { lifecycle } from '@/platform/lifecycle';
import { callApi, requireJsonObject } from '../network';
import { SessionScope } from '../session/session_scope';
import { isJsonObject, type JsonObject, readFlag, readInt, textOf, valueIn } from '../values/readers';

/** Each chat extra has a switch for everybody, and a rule that says whether this user may use it. */
const SWITCH_OF_FEATURE = {
  online_status: 'onlineStatusEnabled',
  device_model: 'onlineStatusEnabled',
  message_translation: 'messageTranslationEnabled',
  voice_to_text: 'voiceToTextEnabled',
  read_receipt: 'readReceiptEnabled',
};
type ChatFeature = keyof typeof SWITCH_OF_FEATURE;

/** What the backend lets the app offer at present. */
interface FeatureSwitches {
  walletEnabled: boolean;
  premiumIdPurchaseEnabled: boolean;
  starShowEnabled: boolean;
  messageSearchEnabled: boolean;
  /** The chat extras that this user can use; undefined when the backend said nothing about them. */
  chatFeatures: ReadonlySet<string> | undefined;
  disputeContactHours: number;
}

const AT_FIRST = {
  starShowEnabled: false,
  messageSearchEnabled: false,
  chatFeatures: undefined,
  disputeContactHours: 24,
};

/**
 * The switches that screens watch. Whether the wallet is open and premium ids are on sale is no state to
 * rely on: who needs it asks with `fetchFeatureSwitches`.
 */
export const featureSwitches = observable<
  Omit<FeatureSwitches, 'walletEnabled' | 'premiumIdPurchaseEnabled'>
>({ ...AT_FIRST }, { chatFeatures: observableRef });

export const isChatFeatureEnabled = (feature: ChatFeature): boolean =>
  featureSwitches.chatFeatures?.has(feature) ?? false;

const scope = new SessionScope(() => Object.assign(featureSwitches, AT_FIRST));

/** Asks again, unless that is under way. What is known holds until the next answer. */
export const reloadFeatureSwitches = (): Promise<unknown> =>
  scope.load('switches', fetchFeatureSwitches, ({ walletEnabled, premiumIdPurchaseEnabled, ...watched }) =>
    Object.assign(featureSwitches, watched),
  );

reaction(
  () => lifecycle.state === 'resumed',
  (isResumed) => {
    if (isResumed && featureSwitches.chatFeatures) reloadFeatureSwitches().catch(() => undefined);
  },
);

export const fetchFeatureSwitches = (): Promise<FeatureSwitches> =>
  callApi('GET', '/app/setting/features', '获取功能开关', {
    encryptResponse: true,
    read: (data) => readFeatureSwitches(requireJsonObject(data, '功能开关格式异常')),
  });

export function readFeatureSwitches(json: JsonObject): FeatureSwitches {
  const hours = readInt(valueIn(json, 'disputeContactHours'), 0);
  return {
    walletEnabled: readFlag(valueIn(json, 'walletEnabled')),
    premiumIdPurchaseEnabled: readFlag(valueIn(json, 'premiumIdPurchaseEnabled')),
    starShowEnabled: readFlag(valueIn(json, 'starShowEnabled')),
    messageSearchEnabled: readFlag(valueIn(json, 'messageSearchEnabled')),
    chatFeatures: readChatFeatures(json.featureEntitlements),
    disputeContactHours: hours > 0 ? hours : 24,
  };
}

function readChatFeatures(json: unknown): ReadonlySet<string> | undefined {
  if (!isJsonObject(json)) return undefined;
  const rules = Array.isArray(json.rules) ? json.rules.filter(isJsonObject) : [];
  const isAllowed = new Map(
    rules.map((rule) => [textOf(rule.featureCode), readFlag(rule.enabled) && readFlag(rule.canUse)]),
  );
  const features = Object.entries(SWITCH_OF_FEATURE).filter(
    ([feature, key]) => isAllowed.get(feature) && readFlag(json[key]),
  );
  return new Set(features.map(([feature]) => feature));
}
