import { describe, expect, it, test } from 'vitest';
import { orderChoices } from './order_detail/staff_order_action_bar';
import { orderNotice } from './order_detail/staff_order_header';
import { queueCardMeta } from './queue/queue_order_card';
import { readStaffOrder, readStaffOrderSummary } from './staff_order';
import {
  buildProgressEntries,
  formatResponseDuration,
  isDisputeOpen,
  orderSourceLabel,
  staffDisputeStatusLabel,
  staffOrderStatusLabel,
  staffQueueHint,
  teamPartOf,
} from './staff_order_texts';

const orderOf = (json: object) => readStaffOrder({ id: '7', ...json });

describe('an order on the staff desk', () => {
  it('is read with the rules of each field', () => {
    expect([1, '1', true, 'true', 0].map((frozen) => orderOf({ frozen }).frozen)).toEqual([
      true,
      true,
      false,
      false,
      false,
    ]);
    expect(['TRUE', true, 1].map((cancellable) => orderOf({ cancellable }).cancellable)).toEqual([
      true,
      true,
      false,
    ]);
    expect(orderOf({ createTime: '2025-03-01 20:30:00' }).createTime).toEqual(
      new Date('2025-03-01T12:30:00Z'),
    );
    expect(orderOf({ dispute: [] }).dispute).toBeUndefined();
    expect(orderOf({ dispute: { evidenceUrls: ['a', '', ' '] } }).dispute?.evidenceUrls).toEqual(['a']);
    const members = [{}, { amount: null }, { amount: '' }, { amount: 12 }];
    expect(orderOf({ split: { members } }).team?.members.map(({ amount }) => amount)).toEqual([
      undefined,
      undefined,
      0,
      1200,
    ]);
    expect(
      readStaffOrderSummary({ averageFirstHandlingSeconds30d: null }).averageFirstHandling,
    ).toBeUndefined();
    expect(() => readStaffOrder({})).toThrow('订单主键 格式异常');
  });

  it('shows its progress from the events, or else from its own times', () => {
    const told = orderOf({
      events: [
        { title: '甲', time: '2025-01-01 08:00:00' },
        { title: '乙' },
        { title: '丙', time: '2025-01-02' },
      ],
    });
    expect(buildProgressEntries(told).map(({ title }) => title)).toEqual(['甲', '丙']);
    const times = { createTime: '2025-01-01 08:00:00', payTime: '2025-01-01 08:05:00', frozen: 1 };
    const grabbed = { ...times, grabTime: '2025-01-01 09:00:00', grabSource: 'AUTO', masterName: '南枝' };
    expect(buildProgressEntries(orderOf(grabbed)).map(({ title }) => title)).toEqual([
      '系统派给大神',
      '买家已付款',
      '创建订单',
    ]);
  });
});

test('known codes have texts, and unknown ones a fallback', () => {
  const labelOf = (status: string) => staffOrderStatusLabel(orderOf({ status }).status);
  expect(['REVIEW', 'PENDING_DISPATCH', 'NEW'].map(labelOf)).toEqual(['待评价', '待我处理', '处理中']);
  expect(staffQueueHint('PENDING_PAYMENT')).toBe('点击查看详情');
  expect(['CS_ENTRY', 'SOMEWHERE', ''].map(orderSourceLabel)).toEqual(['客服录单', 'SOMEWHERE', '']);
  expect(['PROCESSING', 'LATER'].map((code) => [staffDisputeStatusLabel(code), isDisputeOpen(code)])).toEqual(
    [
      ['处理中', true],
      ['处理中', false],
    ],
  );
  expect([undefined, 0, 45, 120, 125].map(formatResponseDuration)).toEqual([
    '—',
    '—',
    '45 秒',
    '2 分',
    '2 分 5 秒',
  ]);
  const member = { slotNo: 2, status: 'OPEN', percent: 33.5 };
  const { members } = orderOf({ split: { members: [member, { owner: true, percent: 50 }] } }).team!;
  expect(members.map(teamPartOf)).toEqual(['第 2 份 · 待分享 · 33.5%', '主接单 · 50%']);
  expect([
    queueCardMeta(orderOf({ gameName: '星陨', masterName: '南枝' })),
    queueCardMeta(orderOf({})),
  ]).toEqual(['星陨 · 大神 南枝', '—']);
});

const grouped = { groupChatId: '@TGS#1' };

test.each([
  [{ status: 'PENDING_DISPATCH' }, 'publish', ['freeze']],
  [{ status: 'PENDING_DISPATCH', externalRefundPending: true }, 'refund', ['freeze']],
  [{ status: 'HALL_OPEN', cancellable: true }, undefined, ['freeze', 'withdraw']],
  [{ status: 'IN_SERVICE', ...grouped }, undefined, ['group', 'freeze']],
  [{ status: 'REVIEW', ...grouped }, undefined, ['freeze']],
  [{ status: 'COMPLETED', frozen: 1 }, undefined, ['unfreeze']],
  [{ status: 'REFUNDED' }, undefined, []],
])('%o has the main action %s and the others %o', (json, due, others) => {
  expect(orderChoices(orderOf(json))).toEqual({ due, others });
});

test('a pending external refund takes precedence over the status, and names the amount that is due', () => {
  const order = { status: 'PENDING_DISPATCH', totalAmount: 38 };
  const noticeOf = (json: object) => orderNotice(orderOf({ ...order, ...json }))?.text;
  expect(noticeOf({})).toBe('新订单派给你了：核对需求后发布到接单大厅');
  expect(noticeOf({ externalRefundPending: 'true' })).toContain('原路退款 ¥38.00');
  const dispute = { status: 'RESOLVED', buyerRefundAmount: 19 };
  expect(noticeOf({ externalRefundPending: 'true', dispute })).toContain('原路退款 ¥19.00');
});
