import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { expect, test } from 'vitest';

const root = dirname(new URL(import.meta.url).pathname);

/** Returns the files that a file imports, without type imports. */
function importsOf(file: string, files: string[]): string[] {
  const text = readFileSync(join(root, file), 'utf8');
  const imports = [...text.matchAll(/^import (?!type )([^;]*?) ?from '(\.[^']+)';/gm)];
  return imports
    .filter(([, names]) => !/^\{(\s*type \w+,?)+\s*\}$/.test(names!))
    .map(([, , path]) => `${relative(root, join(root, dirname(file), path!))}.ts`)
    .filter((path) => files.includes(path));
}

test('the sandbox has no circular imports', () => {
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.ts$/.test(file) && !/\.test\./.test(file),
  );
  let left = new Map(files.map((file) => [file, importsOf(file, files)]));
  // Removes files that import none of the rest or are imported by none, until only cycles are left.
  for (let before = Number.POSITIVE_INFINITY; left.size < before; ) {
    before = left.size;
    const used = new Set([...left.values()].flat());
    left = new Map([...left].filter(([file, uses]) => used.has(file) && uses.some((one) => left.has(one))));
  }
  expect([...left.keys()]).toEqual([]);
});
