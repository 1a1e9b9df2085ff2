import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { orderGuidance } from '../rules/order_guidance';
import { orderFacts } from '../rules/order_texts';
import { readServiceOrder } from '../service_order';
import { OrderCardActions, OrderPageActions } from './order_actions';
import { OrderTotal } from './price';
import { PriceActionBar } from './price_action_bar';

afterEach(cleanup);

const tap = (name: string) => userEvent.click(screen.getByRole('button', { name }));
const guidanceOf = (status: string) => orderGuidance(readServiceOrder({ status }), 'buyer');

it('reports the selection, but not while an action is running', async () => {
  const onAction = vi.fn();
  const guidance = guidanceOf('SUBMITTED');
  const { rerender } = render(<OrderPageActions guidance={guidance} busy={false} onAction={onAction} />);
  await tap('确认完成');
  await tap('申请介入');
  rerender(<OrderPageActions guidance={guidance} busy onAction={onAction} />);
  await tap('确认完成');
  await tap('申请介入');
  expect(onAction.mock.calls).toEqual([['CONFIRM'], ['DISPUTE']]);
});

it('opens the order if there is nothing to do', async () => {
  const [onAction, onOpen] = [vi.fn(), vi.fn()];
  const guidance = guidanceOf('HALL_OPEN');
  render(<OrderCardActions guidance={guidance} busy={false} onAction={onAction} onOpen={onOpen} />);
  await tap('查看详情');
  expect([onOpen.mock.calls.length, onAction.mock.calls.length]).toEqual([1, 0]);
  cleanup();
  render(<OrderPageActions guidance={guidance} busy={false} onAction={onAction} />);
  expect(screen.queryByText('查看详情')).toBeNull();
});

it('can be tapped while the form is incomplete, so that the page can say what is missing', async () => {
  const onAction = vi.fn();
  const bar = { label: '合计', amount: undefined, actionLabel: '提交', accent: 'red', onAction };
  const { rerender } = render(<PriceActionBar {...bar} ready={false} busy={false} />);
  await tap('提交');
  rerender(<PriceActionBar {...bar} ready busy />);
  await tap('提交');
  expect(onAction).toHaveBeenCalledOnce();
  expect(screen.getByText('—')).toBeTruthy();
});

it('shows the price of an external order in yuan', () => {
  const order = readServiceOrder({ orderSource: 'EXTERNAL_CHANNEL', totalAmount: 38 });
  render(<OrderTotal order={order} className="" />);
  expect(screen.getByText('¥38.00')).toBeTruthy();
  expect(orderFacts(order)).toContain('¥38.00');
});
