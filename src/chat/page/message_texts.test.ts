import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  formatDayLabel,
  mentionPillText,
  quoteSummaryText,
  searchExcerpt,
  searchResultTime,
  stripSummaryPrefix,
} from './message_texts';
import { sampleMessage } from './testing';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 2, 7, 14, 3) });
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  // time, day label, time of a search result
  [new Date(2024, 2, 7, 0, 1), '今天', '00:01'],
  [new Date(2024, 2, 6, 23, 59), '昨天', '3/6'],
  [new Date(2024, 2, 5, 14, 3), '3月5日', '3/5'],
  [new Date(2023, 11, 31), '2023年12月31日', '2023/12/31'],
])('%s', (time, label, result) => {
  expect([formatDayLabel(time), searchResultTime(time)]).toEqual([label, result]);
});

test('a search result shows emoji instead of their codes', () => {
  expect(searchExcerpt('[e:smile]好[e:??] 的')).toBe('🙂好 的');
});

test.each([
  ['[图片] 看这个', '看这个'],
  ['[图片]', '图片'],
  ['[表情]', '[表情]'],
  ['[红包]  ', '红包'],
  ['[大神卡] 阿野', '[大神卡] 阿野'],
  ['[文件] 一\n二', '一\n二'],
])('the summary %j is shown as %j if the quoted message is not loaded', (summary, shown) => {
  expect([stripSummaryPrefix(summary), quoteSummaryText(summary)]).toEqual([shown, shown]);
});

test('a quote describes the quoted message, but not a recalled one', () => {
  const quote = (own: Parameters<typeof sampleMessage>[0]) => quoteSummaryText('[语音]', sampleMessage(own));
  expect(quote({ kind: 'voice', duration: 7 })).toBe('语音 7″');
  expect(quote({ kind: 'voice' })).toBe('语音');
  expect(quote({ kind: 'file', fileName: '名单.xlsx' })).toBe('名单.xlsx');
  expect(quote({ text: '我的密码', status: 'revoked' })).toBe('对方撤回了一条消息');
});

test.each([
  [[], ''],
  [[2, 2], '@所有人'],
  [[1, 2], '有人@我'],
  [[1, 3, 2], '有2条@我消息'],
])('mentions of the types %j are shown as %j', (types, text) => {
  expect(mentionPillText(types.map((type) => ({ seq: 1, type })))).toBe(text);
});
