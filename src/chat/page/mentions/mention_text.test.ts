import { expect, test } from 'vitest';
import { insertMention, pruneMentions, removeMentionAtDeletion, typedAt } from './mention_text';

const at = (text: string) => {
  const place = text.indexOf('|');
  return { text: text.replace('|', ''), start: place, end: place };
};
const nanzhi = { userId: 'im_0001', displayName: '南枝' };

test.each([
  ['', '@|', 0],
  ['你好', '你＠|好', 1],
  ['@', '@@|', 1],
  ['', 'x@|', undefined],
  ['你好啊', '你@|', undefined],
  ['你', '你好|', undefined],
])('changing %j to %j opens the member list for a mention at %s', (before, after, place) => {
  expect(typedAt(before, at(after))).toBe(place);
});

test.each([
  ['|', undefined, '@南枝 |'],
  ['来吗|', undefined, '来吗 @南枝 |'],
  ['来 @|吗', 2, '来 @南枝 |吗'],
])('a mention inserted into %j gives %j', (before, place, after) => {
  const { draft, mentions } = insertMention({ draft: at(before), mentions: [] }, nanzhi, place);
  expect(draft).toEqual(at(after));
  expect(mentions).toEqual([nanzhi]);
});

test('the second of two members with the same name gets a part of their id', () => {
  const namesake = { ...nanzhi, userId: 'im_4321' };
  const { draft, mentions } = insertMention({ draft: at('@南枝 |'), mentions: [nanzhi] }, namesake);
  expect(draft.text).toBe('@南枝 @南枝(4321) ');
  expect(mentions[1]).toEqual({ userId: 'im_4321', displayName: '南枝(4321)' });
});

test.each([
  ['问 @南枝 好', '问 @南枝|好', '问 |好'],
  ['问 @南枝 好', '问 @|枝 好', '问 |好'],
  ['问 @南枝 好', '问 @南枝 |', undefined],
  ['@南枝 @南枝 ', '@南枝 @南枝|', '@南枝 |'],
])('changing %j to %j removes the whole mention: %j', (before, after, left) => {
  const removed = removeMentionAtDeletion(before, at(after), [nanzhi]);
  expect(removed?.draft).toEqual(left === undefined ? undefined : at(left));
});

test('a mention is not confused with a longer name that starts the same', () => {
  const [short, long] = ['水母', '水母母'].map((displayName) => ({ userId: displayName, displayName }));
  expect(pruneMentions('@水母母 早', [short!, long!])).toEqual([long]);
  expect(pruneMentions('@水母 @水母母 早', [short!, long!])).toEqual([short, long]);
});
