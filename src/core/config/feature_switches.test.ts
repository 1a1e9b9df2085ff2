import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Sandbox } from '../../../sandbox/server';
import { session } from '../session/session';
import { connectSandbox, signIn } from '../testing';
import {
  featureSwitches,
  isChatFeatureEnabled,
  readFeatureSwitches,
  reloadFeatureSwitches,
} from './feature_switches';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

test('a chat feature needs its switch and a rule that allows it', () => {
  const rule = (featureCode: string, enabled: unknown, canUse: unknown) => ({ featureCode, enabled, canUse });
  const { chatFeatures } = readFeatureSwitches({
    featureEntitlements: {
      onlineStatusEnabled: 'TRUE',
      voiceToTextEnabled: 1,
      readReceiptEnabled: true,
      rules: [
        rule('online_status', true, false),
        rule('online_status', true, 1),
        rule('voice_to_text', true, false),
        rule('message_translation', true, true),
        'rubbish',
      ],
    },
  });
  expect([...chatFeatures!]).toEqual(['online_status']);
  expect(readFeatureSwitches({}).chatFeatures).toBeUndefined();
});

test('the older key counts only if the newer one is missing', () => {
  expect(readFeatureSwitches({ walletEnabled: false, wallet_enabled: true }).walletEnabled).toBe(false);
  expect(readFeatureSwitches({ wallet_enabled: '1' }).walletEnabled).toBe(true);
  const hours = [0, -3, '无', undefined, ' 36 '].map((value) =>
    readFeatureSwitches({ disputeContactHours: value }),
  );
  expect(hours.map((switches) => switches.disputeContactHours)).toEqual([24, 24, 24, 24, 36]);
});

test('an answer for one session does not change the switches of the next', async () => {
  await signIn();
  await reloadFeatureSwitches();
  expect(isChatFeatureEnabled('read_receipt')).toBe(true);

  sandbox.control.slowOrigin({ ms: 50 });
  const late = reloadFeatureSwitches().catch(() => undefined);
  await session.discardSession();
  await late;
  expect(featureSwitches).toMatchObject({ chatFeatures: undefined, starShowEnabled: false });
});
