import { expect, test } from 'vitest';
import { bareId, readJson, writeJson } from './json';

test('long ids are read as text and everything else as usual', () => {
  const text = String.raw`{"id":1893745120986431001,"ids":[-1893745120986431001,7],"at":1767051780000,
    "note":"id: 1893745120986431001, \"1893745120986431002\"","rate":0.1234567890123456}`;
  expect(readJson(text)).toEqual({
    id: '1893745120986431001',
    ids: ['-1893745120986431001', 7],
    at: 1767051780000,
    note: 'id: 1893745120986431001, "1893745120986431002"',
    rate: 0.1234567890123456,
  });
});

test('ids are written as numbers without losing a digit', () => {
  const body = {
    ossId: bareId('1893745120986431001'),
    ids: ['7', '0'].map(bareId),
    text: '1893745120986431001',
  };
  expect(writeJson(body)).toBe('{"ossId":1893745120986431001,"ids":[7,0],"text":"1893745120986431001"}');
  expect(writeJson(['007', 'A1', ''].map(bareId))).toBe('["007","A1",""]');
});
