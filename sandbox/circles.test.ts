import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { expect, test } from 'vitest';

const root = dirname(new URL(import.meta.url).pathname);

/** The files of the sandbox that one of them uses; types alone do not count. */
function importsOf(file: string, files: string[]): string[] {
  const text = readFileSync(join(root, file), 'utf8');
  const imports = [...text.matchAll(/^import (?!type )([^;]*?) ?from '(\.[^']+)';/gm)];
  return imports
    .filter(([, names]) => !/^\{(\s*type \w+,?)+\s*\}$/.test(names!))
    .map(([, , path]) => `${relative(root, join(root, dirname(file), path!))}.ts`)
    .filter((path) => files.includes(path));
}

test('no file needs itself, so each can be read after those it uses', () => {
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.ts$/.test(file) && !/\.test\./.test(file),
  );
  let left = new Map(files.map((file) => [file, importsOf(file, files)]));
  // Whoever uses none of those that are left, or is used by none, is in no circle.
  for (let before = Number.POSITIVE_INFINITY; left.size < before; ) {
    before = left.size;
    const used = new Set([...left.values()].flat());
    left = new Map([...left].filter(([file, uses]) => used.has(file) && uses.some((one) => left.has(one))));
  }
  expect([...left.keys()]).toEqual([]);
});
