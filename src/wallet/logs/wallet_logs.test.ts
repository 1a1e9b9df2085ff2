import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { ScreenScope } from '@/ui_kit/screen_model';
import { logTypeChoices, walletLogFilter } from './log_filter';
import { isWalletLogRefund, walletLogCategory, walletLogExplanation, walletLogTitle } from './log_vocabulary';
import { readWalletLog, readWalletLogDetail, type WalletLog } from './wallet_log';
import { WalletLogDetailScreen } from './wallet_log_detail_screen';
import { WalletLogsScreen } from './wallet_logs_screen';

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

const log = (json: object) => readWalletLog({ ...json });

test('amounts are read from either key, and invalid ones are rejected', () => {
  expect(log({ change_amount: '-12.5', afterBalance: 100 })).toMatchObject({ change: -1250, after: 10_000 });
  expect(() => log({ changeAmount: '12.345' })).toThrow('变动金额精度超过分');
  expect(() => readWalletLogDetail({ log: { beforeBalance: 'abc' } })).toThrow('变动前余额格式异常');
});

test.each([
  ['WALLET_RECHARGE', 'recharge', '钱包充值'],
  ['PROVIDER_ORDER_ESCROW_REFUND', 'serviceOrder', '服务订单退款'],
  ['provider_order_bonus', 'serviceOrder', '新人补贴'],
  ['provider_order_reward', 'referral', '推荐分成'],
  ['provider_deposit_penalty', 'deposit', '新人补贴'],
  ['iap_refund', 'other', '苹果退款扣回'],
  ['constructor', 'other', '新人补贴'],
])('%s belongs to %s and reads "%s"', (bizType, category, title) => {
  const entry = log({ bizType, remark: ' 新人补贴 ' });
  expect([walletLogCategory(entry), walletLogTitle(entry)]).toEqual([`WalletLogCategory.${category}`, title]);
  expect(walletLogTitle({ ...entry, title: '活动' })).toBe('活动');
});

test('the refund of an order has an explanation', () => {
  const entry = log({ bizType: 'PROVIDER_ORDER_ESCROW_REFUND' });
  expect([isWalletLogRefund(entry), walletLogExplanation(entry)]).toEqual([
    true,
    '订单未完成，支付金额已退回消费账户。',
  ]);
});

test('filters start at the first day of a month and contain only what was selected', () => {
  const january = new Date(2026, 0, 20);
  expect(walletLogFilter('three_months', 'income', january)).toEqual({
    direction: 'in',
    category: undefined,
    beginTime: new Date(2025, 10, 1),
  });
  expect(walletLogFilter('all', 'gift_send')).toMatchObject({ category: 'gift_send', beginTime: undefined });
  expect([logTypeChoices(false).length, logTypeChoices(true).length]).toEqual([9, 11]);
});

test('a new filter clears the list and loads it again', async () => {
  const screen = new WalletLogsScreen(new ScreenScope(), false);
  await screen.load();
  await screen.list.loadMore();
  expect(screen.list.rows).toHaveLength(40);
  const loaded = screen.show('all', 'gift_send');
  expect(screen.list.rows).toEqual([]);
  await loaded;
  expect(screen.list.rows.length).toBeGreaterThan(0);
  expect(screen.list.rows.every(({ bizType }) => bizType === 'gift_send')).toBe(true);
});

test('the details add what the list does not contain, without repeating anything', async () => {
  const screen = new WalletLogsScreen(new ScreenScope(), false);
  await screen.show('all', 'recharge');
  const recharge = screen.list.rows[0]!;
  const detail = new WalletLogDetailScreen(new ScreenScope(), { ...recharge, remark: '春节活动' });
  const labels = () => detail.logFields.map(({ label }) => label);
  expect(labels()).toEqual(['类型', '时间', '变动前余额', '变动后余额', '说明', '业务单号', '流水号']);
  await detail.load();
  expect(detail.businessFields).toEqual([{ label: '支付方式', value: '支付宝', copyable: false }]);
  expect(labels()).not.toContain('说明');

  const nameless: WalletLog = { ...recharge, id: '' };
  const unknown = new WalletLogDetailScreen(new ScreenScope(), nameless);
  await unknown.load();
  expect([unknown.detail, unknown.isLoading, unknown.hasFailed]).toEqual([undefined, false, false]);
});
