import { expect, test } from 'vitest';
import { fileKindOfName, safeFileName } from './file_kinds';

test.each([
  ['IMG_01.HEIC', 'image'],
  ['a.tar.gz', 'archive'],
  [' notes.TXT ', 'text'],
  ['/files/report.PDF?v=1.2', 'pdf'],
  ['https://cdn.example.com/files/movie.mkv?x=1#t=3', 'video'],
  ['C#入门.pdf', 'pdf'],
  ['README', 'other'],
  ['.txt', 'other'],
  ['v1.2/README', 'other'],
  ['photo.constructor', 'other'],
])('the kind of %s is %s', (name, kind) => {
  expect(fileKindOfName(name)).toBe(kind);
});

test.each([
  ['a/b/c:d?.pdf', '', 'c_d_.pdf'],
  ['C:\\合同\\副本.pdf', '', '副本.pdf'],
  ['..', '/tmp/x.pdf', 'x.pdf'],
  ['   ', '/', '文件'],
])('"%s" is saved under a safe name', (wanted, ownName, name) => {
  expect(safeFileName(wanted, ownName)).toBe(name);
});
