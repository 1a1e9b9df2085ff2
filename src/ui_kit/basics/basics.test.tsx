import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { hapticSetting } from '@/core/config/appearance';
import Mark from '~icons/ic/round-star';
import { errorMessageOf } from '../overlays/toasts';
import { PrimaryActionButton, TextLinkButton } from './action_buttons';
import { buildLoadFailureView } from './empty_state';
import { PageHeader } from './page_header';
import { ProgressRing } from './progress_ring';
import { SettingsSwitchRow } from './settings_rows';
import { ToggleSwitch } from './toggle_switch';

const tapped = vi.fn();
const vibrate = vi.fn();

beforeEach(() => {
  tapped.mockClear();
  vibrate.mockClear();
  Object.assign(navigator, { vibrate });
});
afterEach(cleanup);

it('vibrates on a tap unless the user switched it off', async () => {
  render(<TextLinkButton label="重试" onTap={tapped} />);
  await userEvent.click(screen.getByRole('button'));
  hapticSetting.enabled = false;
  await userEvent.click(screen.getByRole('button'));
  hapticSetting.enabled = true;
  expect(tapped).toHaveBeenCalledTimes(2);
  expect(vibrate).toHaveBeenCalledTimes(1);
});

it('a tap on a small control does not reach the row around it', async () => {
  const openRow = vi.fn();
  render(
    // biome-ignore lint/a11y: a placeholder for any tappable row
    <div onClick={openRow}>
      <ToggleSwitch label="开关" value={false} onTap={tapped} />
      <TextLinkButton label="重试" onTap={tapped} />
    </div>,
  );
  await userEvent.click(screen.getByRole('switch'));
  await userEvent.click(screen.getByRole('button'));
  expect(tapped).toHaveBeenCalledTimes(2);
  expect(openRow).not.toHaveBeenCalled();
});

it('ignores taps while busy and keeps its label', async () => {
  render(
    <>
      <PrimaryActionButton label="保存" onPressed={tapped} busy />
      <ToggleSwitch label="开关" value busy onTap={tapped} />
    </>,
  );
  const button = screen.getByRole('button', { name: '保存' });
  expect(button.textContent).toBe('处理中…');
  await userEvent.click(button);
  await userEvent.click(screen.getByRole('switch'));
  expect(tapped).not.toHaveBeenCalled();
});

it('reports the opposite of the shown value wherever the row is tapped', async () => {
  render(<SettingsSwitchRow icon={Mark} tint="red" title="通知" subtitle="锁屏时" value onChange={tapped} />);
  await userEvent.click(screen.getByText('锁屏时'));
  expect(tapped.mock.calls).toEqual([[false]]);
});

it('shows a word on the right of the header only if it has an action', () => {
  const { rerender } = render(<PageHeader title="评论" actionLabel="删除" />);
  expect(screen.queryByText('删除')).toBeNull();
  rerender(<PageHeader title="评论" actionLabel="删除" onAction={tapped} />);
  expect(screen.getByText('删除')).toBeTruthy();
});

it('offers a retry after a failed load, with the reason if it is known', () => {
  const { rerender } = render(buildLoadFailureView({ onRetry: tapped }));
  expect(screen.getByText('网络不稳定或服务暂时不可用')).toBeTruthy();
  rerender(buildLoadFailureView({ onRetry: tapped, message: '稍后再来' }));
  expect(screen.getByText('稍后再来')).toBeTruthy();
  expect(screen.getByRole('button', { name: '重新加载' })).toBeTruthy();
});

it.each([
  [new Error('Exception: 余额不足'), '余额不足'],
  [new Error('Exception:'), '操作失败，请稍后重试'],
  [new TypeError('Failed to fetch'), '操作失败，请稍后重试'],
])('shows a readable message for %o', (error, text) => {
  expect(errorMessageOf(error)).toBe(text);
});

it.each([
  [-1, '0%'],
  [0.285, '29%'],
  [1.2, '100%'],
])('announces a progress of %d as %s', (progress, label) => {
  render(<ProgressRing progress={progress} size={20} strokeWidth={2} />);
  expect(screen.getByRole('img', { name: label })).toBeTruthy();
});
