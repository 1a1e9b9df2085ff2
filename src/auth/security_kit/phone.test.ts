import { expect, test } from 'vitest';
import { accountText, phoneDigits } from './phone';

test.each([
  ['+86 138 0000 0001', '13800000001', '13800000001'],
  ['0086-138-0000-0001', '13800000001', '13800000001'],
  ['8613800', '8613800', '8613800'],
  ['lin-86 ', '86', 'lin-86 '],
])('%s is pasted as the phone number %s and as the account %s', (text, phone, account) => {
  expect([phoneDigits(text), accountText(text)]).toEqual([phone, account]);
});
