import { expect, test } from 'vitest';
import { serviceTypeShortLabel } from './service_types';

test('a service keeps its short name however it is written, and one that is not known its own', () => {
  expect(['companion ', 'COACHING', 'CHAT'].map((type) => serviceTypeShortLabel(type))).toEqual([
    '陪',
    '练',
    'CHAT',
  ]);
});
