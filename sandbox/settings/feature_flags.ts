/*
 * Holds the switches for features of a world and shapes them for the app. The switches are one
 * mutable object per world, and `featuresFor` builds its answer from it anew on each call, so a
 * change shows in the next answer.
 */
import { type World, worldPart } from '../world';

/** Chat features that the platform can disable. */
const chatFeatures = {
  online_status: 'onlineStatusEnabled',
  device_model: 'onlineStatusEnabled',
  message_translation: 'messageTranslationEnabled',
  voice_to_text: 'voiceToTextEnabled',
  read_receipt: 'readReceiptEnabled',
} as const;

export const featureFlagsIn = worldPart(() => ({
  walletEnabled: true,
  premiumIdPurchaseEnabled: true,
  starShowEnabled: true,
  messageSearchEnabled: true,
  disputeContactHours: 24,
  onlineStatusEnabled: true,
  messageTranslationEnabled: true,
  voiceToTextEnabled: true,
  readReceiptEnabled: true,
}));

export type FeatureFlags = ReturnType<typeof featureFlagsIn>;

export function featuresFor(world: World) {
  const flags = featureFlagsIn(world);
  // The chat flags are taken out by name and the rest stays at the top level. A new flag lands
  // there too unless it is named here.
  const {
    onlineStatusEnabled,
    messageTranslationEnabled,
    voiceToTextEnabled,
    readReceiptEnabled,
    ...platformFlags
  } = flags;
  // Two codes share `onlineStatusEnabled`, so turning it off disables both `online_status` and
  // `device_model`.
  const rules = Object.entries(chatFeatures).map(([featureCode, flag]) => ({
    featureCode,
    enabled: flags[flag],
    canUse: flags[flag],
    minVipLevel: 0,
    deniedReason: '',
  }));
  return {
    ...platformFlags,
    featureEntitlements: {
      onlineStatusEnabled,
      messageTranslationEnabled,
      voiceToTextEnabled,
      readReceiptEnabled,
      rules,
    },
  };
}
