import type { Account } from '../../accounts';
import { contents } from './contents';
import type { Line } from './scribe';

/** Short chats of the buyer: partner, lines and number of unread lines. */
export const smallTalk: [name: string, lines: ['我' | '对方', string][], unread: number][] = [
  [
    '小满',
    [
      ['对方', '雪原那张图我终于跳对点了'],
      ['我', '截图发来看看'],
      ['对方', '第一名！！'],
      ['对方', '今晚再来两把？'],
    ],
    2,
  ],
  [
    '橙子',
    [
      ['对方', '明天几点上线'],
      ['我', '看下班时间'],
      ['对方', '好，到了喊我'],
    ],
    0,
  ],
  [
    '唐棠',
    [
      ['我', '上次说的那首歌叫什么'],
      ['对方', '叫《晚风》，晚上唱给你听'],
    ],
    0,
  ],
  [
    '阿野',
    [
      ['我', '教练，复盘看完了'],
      ['对方', '中路那波为什么要先手'],
      ['我', '手快了……'],
      ['对方', '下节课专门练这个'],
    ],
    0,
  ],
  ['墨白', [['我', '你好，看了你的动态，想跟你下两盘王城']], 0],
];

/** First messages between strangers. */
export const strangers = [
  '你好，周末一起开黑吗',
  '看到你的战绩了，好厉害',
  '请问还组队吗',
  '刚关注你，打个招呼',
  '辅助有空，缺人喊我',
];

/** The messages of one evening, in order. */
const phrases = [
  '来一局吗',
  '等我五分钟，吃口饭',
  '麦好像没声音',
  '我先守塔，你带线',
  '对面打野在上路',
  '刚才那波可以的',
  '网有点卡',
  '没事，下把赢回来',
  '奶茶到了，稍等',
  '换个英雄试试',
  '今天手感不错',
  '这把稳了',
  '赢了赢了',
  '哈哈哈哈哈',
  '再来一局就睡',
  '晚安，明天见',
];

/** A long chat: `count` lines half an hour apart, the last one `ago` minutes ago. */
export function* longTalk(one: Account, other: Account, count: number, ago: number): Generator<Line> {
  const said = phrases.map(contents.text);
  for (let index = 0; index < count; index++) {
    const isMarked = index % 100 === 0;
    yield {
      from: (index * 7) % 5 < 2 ? one : other,
      content: isMarked ? contents.text(`第 ${index + 1} 局，开！`) : said[index % said.length]!,
      minutes: ago + (count - 1 - index) * 30,
    };
  }
}
