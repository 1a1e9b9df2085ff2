import { expect, it } from 'vitest';
import { formatByteSize, formatFileSize } from './size_text';

it.each([
  [-1, '0 B', '0B'],
  [0, '0 B', '0B'],
  [50, '50 B', '50.0B'],
  [1023, '1023 B', '1023B'],
  [1024, '1.0 KB', '1.0KB'],
  [102_400, '100 KB', '100KB'],
  [1_048_575, '1024 KB', '1024KB'],
  [1_048_576, '1.0 MB', '1.0MB'],
  [6_606_028, '6.3 MB', '6.3MB'],
  [2 * 1024 ** 4, '2048 GB', '2048GB'],
])('writes %i bytes as "%s" and "%s"', (bytes, shown, refused) => {
  expect(formatFileSize(bytes)).toBe(shown);
  expect(formatByteSize(bytes)).toBe(refused);
});
