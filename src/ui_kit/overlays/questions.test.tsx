import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { back, LayerStackView, page, pushWhenReady, replaceAll } from '../navigation';
import { showBubbleMenu } from './bubble_menu';
import { showConfirmDialog } from './confirm_dialog';
import { showConfirmSheet } from './confirm_sheet';
import { showContentSheet } from './content_sheet';
import { showOptionSheet } from './option_sheet';
import { showTextDetail } from './text_detail';
import { toasts } from './toasts';

beforeEach(() => {
  replaceAll(page(() => () => null));
  render(<LayerStackView placeholder={() => null} />);
});

afterEach(cleanup);

const tap = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));
const question = {
  title: '删除评论',
  message: '删除后无法恢复。',
  confirmLabel: '删除',
  cancelLabel: '留着',
  header: undefined,
};

const leave = async () => {
  await screen.findByText('删除评论');
  back();
};

it.each([
  ['the confirm button', () => tap('删除'), true],
  ['the cancel button', () => tap('留着'), false],
  ['Back', leave, false],
])('%s closes a dialog and a sheet', async (_, act, answer) => {
  for (const ask of [showConfirmDialog, showConfirmSheet]) {
    const answered = ask(question);
    await act();
    expect(await answered).toBe(answer);
    await waitFor(() => expect(screen.queryByText('删除评论')).toBeNull());
  }
});

it('a required notice stays until its button is pressed', async () => {
  const read = showConfirmDialog({ ...question, showCancel: false, dismissible: false });
  await screen.findByText('删除评论');
  expect(back()).toBe('stayed');
  expect(screen.queryByRole('button', { name: '留着' })).toBeNull();
  await tap('删除');
  expect(await read).toBe(true);
});

it("a sheet returns its content's result, or undefined when dismissed", async () => {
  const open = () =>
    showContentSheet<number>({
      title: '数量',
      body: (close) => (
        <button type="button" onClick={() => close(0)}>
          零
        </button>
      ),
    });
  const chosen = open();
  await tap('零');
  expect(await chosen).toBe(0);
  await waitFor(() => expect(screen.queryByText('零')).toBeNull());
  const dismissed = open();
  await tap('关闭');
  expect(await dismissed).toBeUndefined();
});

it('an option list marks the current value and returns the chosen one, even if it is empty', async () => {
  const chosen = showOptionSheet({
    title: '筛选申请状态',
    selected: 'ASSIGNED',
    options: [
      { value: '', title: '全部状态' },
      { value: 'ASSIGNED', title: '待开始' },
    ],
  });
  expect(await screen.findByRole('button', { name: '待开始', pressed: true })).toBeTruthy();
  await tap('全部状态');
  expect(await chosen).toBe('');
});

it("a menu without items does not open; otherwise it returns the chosen item's id", async () => {
  const anchor = { x: 10, y: 10 };
  expect(await showBubbleMenu({ items: [], anchor })).toBeUndefined();
  const chosen = showBubbleMenu({ anchor, items: [{ id: 'copy', label: '复制', icon: () => null }] });
  await userEvent.click(await screen.findByText('复制'));
  expect(await chosen).toBe('copy');
});

it('copies a long text completely', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  showTextDetail({ title: '南枝', text: '  第一行\n第二行 ' });
  await tap('复制');
  expect(copied).toHaveBeenCalledWith('  第一行\n第二行 ');
  await waitFor(() => expect(toasts.current).toMatchObject({ text: '已复制', tone: 'success' }));
});

it('falls back to the legacy way of copying, and reports in Chinese if that fails too', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('Write permission denied.'));
  document.execCommand = vi.fn().mockReturnValueOnce(true).mockReturnValueOnce(false);
  showTextDetail({ title: '南枝', text: '第一行' });
  await tap('复制');
  await waitFor(() => expect(toasts.current?.text).toBe('已复制'));
  await tap('复制');
  await waitFor(() => expect(toasts.current?.text).toBe('复制失败，请稍后重试'));
});

it('shows a loading indicator if a page takes long to open', async () => {
  let ready = (_: object) => {};
  void pushWhenReady(
    page(() => () => <p>聊天</p>),
    () => new Promise<object>((resolve) => (ready = resolve)),
  );
  expect(screen.queryByRole('img', { name: '加载中' })).toBeNull();
  expect(await screen.findByRole('img', { name: '加载中' })).toBeTruthy();
  ready({});
  expect(await screen.findByText('聊天')).toBeTruthy();
  expect(screen.queryByRole('img', { name: '加载中' })).toBeNull();
});
