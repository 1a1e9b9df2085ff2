import { afterEach, expect, test } from 'vitest';
import { askForNumberToken, type NumberAuthUiConfig, prepareNumberAuth } from './number_auth';

afterEach(() => {
  globalThis.nativeShell = undefined;
});

const shellAnswers = (answer: unknown) => {
  globalThis.nativeShell = { call: async () => answer };
};

test.each([
  [
    { outcome: 'token', token: ' t ' },
    { kind: 'token', token: 't' },
  ],
  [
    { outcome: 'token', token: '' },
    { kind: 'failed', code: '' },
  ],
  [
    { outcome: 'action', action: 'password' },
    { kind: 'action', action: 'password' },
  ],
  [{ outcome: 'action' }, { kind: 'failed', code: '' }],
  [{ outcome: 'switched' }, { kind: 'action', action: 'switch' }],
  [
    { outcome: 'cancelled', code: 'theme_changed' },
    { kind: 'cancelled', code: 'theme_changed' },
  ],
  [undefined, { kind: 'failed', code: '' }],
])("reads the carrier's answer %j", async (answer, outcome) => {
  shellAnswers(answer);
  expect((await askForNumberToken({} as NumberAuthUiConfig)).outcome).toEqual(outcome);
});

test("a carrier's code is read in any case; without a shell there is no carrier", async () => {
  shellAnswers({ available: true, carrier: 'cucc' });
  expect(await prepareNumberAuth('secret')).toEqual({ isAvailable: true, carrier: '中国联通', code: '' });
  globalThis.nativeShell = undefined;
  expect(await prepareNumberAuth('secret')).toEqual({ isAvailable: false, carrier: '', code: '' });
});
