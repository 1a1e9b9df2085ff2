import { cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { changedMessage, newsIn } from '@/chat_service/messages/message_order';
import { previewText } from '@/chat_service/messages/summaries';
import { toChatMessage } from '@/chat_service/messages/to_chat_message';
import { readMessage } from '@/platform/chat_sdk/read_message';
import type { ChatElem, Message } from '@/platform/chat_sdk/records';
import { sentMessage } from '@/platform/chat_sdk/testing';
import { quoteSummaryText } from '../message_texts';
import { ChatMessageRow } from './chat_message_row';

beforeEach(() => void vi.spyOn(console, 'error'));
afterEach(cleanup);

const TEXT = 1;
const CUSTOM = 2;
const nobody = { toString: 1, valueOf: 1 };
const deep = (levels: number) => `${'{"a":['.repeat(levels)}1${']}'.repeat(levels)}`;
const custom = (payload: object) => ({ data: JSON.stringify(payload) });
const card = (type: string, data: unknown) => custom({ type, ver: 1, data });

/** A message from the gateway. Any client may have written its content. */
const told = (elemType: number, elem: unknown, head: object = {}): Message =>
  JSON.parse(JSON.stringify(sentMessage({ elemType, elem } as ChatElem, head)));

test.each<[what: string, message: Message, preview: string]>([
  ['no content', told(TEXT, null), ''],
  ['an object as text', told(TEXT, { text: nobody }), ''],
  ['a list as text', told(TEXT, { text: [['a']] }), ''],
  [
    'more words than a device has room for',
    told(TEXT, { text: '早'.repeat(300_000) }),
    `${'早'.repeat(100)}…`,
  ],
  ['codes of no emoji', told(TEXT, { text: '[e:constructor][e:__proto__]' }), '[e:constructor][e:__proto__]'],
  ['a kind that nobody knows', told(4711, { text: '你好' }), '暂不支持的消息'],
  ['a location without text', told(7, {}), '[位置]'],
  ['a picture without versions', told(3, {}), '[图片]'],
  ['broken versions', told(3, { images: [null, 7, { type: 0, url: nobody, width: 'wide' }] }), '[图片]'],
  ['a picture without end', told(3, { images: [{ url: 'x:', width: 1, height: 9e307 }] }), '[图片]'],
  ['a voice of no length', told(4, { duration: 'long', url: nobody }), '[语音]'],
  ['a video of negative length', told(5, { duration: -1, snapshotUrl: [] }), '[视频]'],
  ['a file without a name', told(6, { name: nobody, size: -9e307 }), '[文件]'],
  ['a record of no lines', told(10, { title: nobody, abstracts: 'none' }), '[聊天记录]'],
  ['a record of odd lines', told(10, { title: '群聊', abstracts: [nobody, null, '早'] }), '[聊天记录] 群聊'],
  ['no payload', told(CUSTOM, {}), '[自定义消息]'],
  ['a payload that is no text', told(CUSTOM, { data: nobody, desc: nobody }), '[自定义消息]'],
  ['a payload of null', told(CUSTOM, { data: 'null' }), '[自定义消息]'],
  ['a type of every object', told(CUSTOM, custom({ type: 'constructor' })), '[自定义消息]'],
  ['another of them', told(CUSTOM, { data: '{"type":"__proto__","__proto__":{"a":1}}' }), '[自定义消息]'],
  ['an object as type', told(CUSTOM, custom({ type: nobody, title: '早' })), '早'],
  ['a nested payload', told(CUSTOM, { data: deep(6000) }), '[自定义消息]'],
  ['nested data of a card', told(CUSTOM, card('px_order_quote', deep(1000))), '[自定义订单]'],
  ['a card of objects', told(CUSTOM, card('px_card', { userId: nobody, provider: true })), '[名片]'],
  [
    'a step of an order that nobody knows',
    told(
      CUSTOM,
      card('px_order_progress', { orderId: 1, title: '走', status: 'constructor', at: '9'.repeat(300) }),
    ),
    '[订单进度] 走',
  ],
  [
    'an offer of odd money',
    told(CUSTOM, card('px_order_quote', { quoteId: 1, title: '单', amount: '-1e9', expireAt: nobody })),
    '[自定义订单] 单 · ¥-1e9',
  ],
  ['a gift of odd numbers', told(CUSTOM, card('px_gift', { giftNo: 1, quantity: nobody })), '[礼物] 礼物'],
  [
    'a post of odd fields',
    told(CUSTOM, card('px_moment', { momentId: 1, createdAt: 9e300, gameThemeColor: '{' })),
    '[社区动态]',
  ],
  ['a sticker from a list', told(CUSTOM, card('px_sticker', { url: ['a'], localKey: nobody })), '[表情]'],
  ['a transfer of no sum', told(CUSTOM, card('px_transfer', { amountCents: 'much' })), '[转账] 0.00 金豆'],
  ['a file name that turns around', told(6, { name: '\u202egnp.exe' }), '[文件] gnp.exe'],
  ['nested data beside a text', told(TEXT, { text: '早' }, { cloudCustomData: deep(6000) }), '早'],
  [
    'a quote of objects',
    told(
      TEXT,
      { text: '早' },
      { cloudCustomData: JSON.stringify({ kelvaroReply: { messageId: nobody, preview: nobody } }) },
    ),
    '早',
  ],
  ['a person of objects', told(TEXT, { text: '早' }, { nickname: nobody, faceUrl: nobody }), '早'],
])('%s does not break the chat', (_, message, preview) => {
  const read = toChatMessage(readMessage(message), { ownId: 'me', platformIds: ['platform'] });
  expect(previewText(read)).toBe(preview);
  quoteSummaryText(preview, read);
  // The same message received again must not count as a change.
  expect(changedMessage(read, newsIn({ ...read, payload: { ...read.payload } }))).toBe(read);
  expect(render(<ChatMessageRow message={read} />).container.textContent).not.toBe('');
  expect(console.error).not.toHaveBeenCalled();
});

test('a message that cannot be read or drawn is shown as unsupported', () => {
  vi.mocked(console.error).mockReturnValue();
  const trap = Object.defineProperty({}, 'type', {
    get() {
      throw new Error('A reader or a card stumbles');
    },
  });
  const viewer = { ownId: 'me', platformIds: [] };
  const message = { ...readMessage(told(CUSTOM, {})), elem: { data: trap, desc: '' } } as unknown as Message;
  expect(toChatMessage(message, viewer)).toMatchObject({ text: '[暂不支持的消息]', senderName: '小夏' });

  const read = toChatMessage(readMessage(told(CUSTOM, {})), viewer);
  const { container } = render(<ChatMessageRow message={{ ...read, payload: trap }} />);
  expect(container.textContent).toContain('[暂不支持的消息]');
});

test('a long location is folded and shown with its sender', () => {
  const message = told(7, { desc: '街'.repeat(300_000) }, { groupId: 'g1', conversationId: 'group_g1' });
  const read = toChatMessage(readMessage(message), { ownId: 'me', platformIds: ['platform'] });
  const { container } = render(<ChatMessageRow message={read} />);
  expect(container.textContent).toMatch(/小夏.*街…展开全文/);
  expect(container.textContent!.length).toBeLessThan(600);
});

test('an extremely long payload does not block the app', () => {
  const data = `{"type":"${'\\"'.repeat(200_000)}1234567890123456789`;
  const start = performance.now();
  toChatMessage(readMessage(told(CUSTOM, { data })), { ownId: 'me', platformIds: [] });
  expect(performance.now() - start).toBeLessThan(4000);
});
