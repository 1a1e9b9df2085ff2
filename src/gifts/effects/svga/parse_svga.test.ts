/*
 * Runs the parser on sample files and the path cleaner on short texts. The samples are found
 * relative to the working directory, so the tests must start from the folder that contains
 * `sandbox`.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { parseSvga } from './parse_svga';
import { cleanPath } from './path_text';

const read = (name: string) => parseSvga(new Uint8Array(readFileSync(`sandbox/world/effects/${name}.svga`)));

test('both versions of the format give the same movie', async () => {
  const [binary, json] = await Promise.all([read('rose'), read('tests/rose-json')]);
  expect(binary.frameCount).toBe(54);
  expect([json.width, json.height, json.fps, json.frameCount]).toEqual([
    binary.width,
    binary.height,
    binary.fps,
    binary.frameCount,
  ]);
  expect([...json.images.keys()].sort()).toEqual([...binary.images.keys()].sort());
  // Compares every frame and shape too, with numbers rounded to two decimals: 0.3333 and 0.333
  // both count as 0.33.
  expect(rounded(json.sprites)).toEqual(rounded(binary.sprites));
});

/** The older format has rounding differences. */
const rounded = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, part) => (typeof part === 'number' ? Number(part.toFixed(2)) : part));

test('a broken file is refused with a reason, and the frame count is limited to the existing frames', async () => {
  await expect(parseSvga(new Uint8Array(3))).rejects.toThrow('Not an SVGA file: too small');
  await expect(read('tests/no-movie')).rejects.toThrow('ZIP has neither movie.binary nor movie.spec');
  await expect(read('tests/cut')).rejects.toThrow('Failed to parse SVGA');
  expect((await read('tests/endless')).frameCount).toBe(54);
});

// In the second case a sign or a second decimal point starts a new number, so `-2.5.5e1` reads as
// -2.5 and 5. In the fourth, `016` is two arc flags and the number 6.
test.each([
  ['M0,0,L10,10,20,20Z', 'M0 0L10 10L20 20Z'],
  ['m1-2.5.5e1,3', 'm1 -2.5l5 3'],
  ['L5 5z 7', 'M0 0L5 5z'],
  ['M0 0a1 2 0 016 7', 'M0 0a1 2 0 0 1 6 7'],
  ['M0 0C1 1 2 2 3 3 4 4 X', 'M0 0C1 1 2 2 3 3'],
  ['7 8', ''],
])('the path %j is drawn as %j', (text, clean) => {
  expect(cleanPath(text)).toBe(clean);
});
