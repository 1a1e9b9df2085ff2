import { observable, observableRef, reaction } from 'mobx';
import { lifecycle } from '@/platform/lifecycle';
import { callApi, requireJsonObject } from '../network';
import { SessionScope } from '../session/session_scope';
import { isJsonObject, type JsonObject, readFlag, readInt, textOf, valueIn } from '../values/readers';

/** Each chat feature has a global switch, and a rule that says whether this user may use it. */
const SWITCH_OF_FEATURE = {
  online_status: 'onlineStatusEnabled',
  device_model: 'onlineStatusEnabled',
  message_translation: 'messageTranslationEnabled',
  voice_to_text: 'voiceToTextEnabled',
  read_receipt: 'readReceiptEnabled',
};
type ChatFeature = keyof typeof SWITCH_OF_FEATURE;

/** The features that the backend currently allows. */
interface FeatureSwitches {
  walletEnabled: boolean;
  premiumIdPurchaseEnabled: boolean;
  starShowEnabled: boolean;
  messageSearchEnabled: boolean;
  /** The chat features that this user can use; undefined if the backend sent none. */
  chatFeatures: ReadonlySet<string> | undefined;
  disputeContactHours: number;
}

const DEFAULTS = {
  starShowEnabled: false,
  messageSearchEnabled: false,
  chatFeatures: undefined,
  disputeContactHours: 24,
};

/**
 * The switches that screens observe. The wallet and the sale of premium ids need a fresh answer: call
 * `fetchFeatureSwitches`.
 */
export const featureSwitches = observable<
  Omit<FeatureSwitches, 'walletEnabled' | 'premiumIdPurchaseEnabled'>
>({ ...DEFAULTS }, { chatFeatures: observableRef });

export const isChatFeatureEnabled = (feature: ChatFeature): boolean =>
  featureSwitches.chatFeatures?.has(feature) ?? false;

const scope = new SessionScope(() => Object.assign(featureSwitches, DEFAULTS));

/** Reloads the switches, sharing a request in flight. The current values stay until it succeeds. */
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
