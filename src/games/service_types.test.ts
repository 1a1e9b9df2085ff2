import { expect, test } from 'vitest';
import { serviceTypeShortLabel } from './service_types';

test('known services have a short name in any spelling, others keep their own', () => {
  expect(['companion ', 'COACHING', 'CHAT'].map((type) => serviceTypeShortLabel(type))).toEqual([
    '陪',
    '练',
    'CHAT',
  ]);
});
