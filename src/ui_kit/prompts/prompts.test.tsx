import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FormDraft } from '../inputs/form_draft';
import { back, LayerStackView, page, replaceAll } from '../navigation';
import { stack } from '../navigation/stack';
import { toasts } from '../overlays/toasts';
import { pickDate } from './date_wheel_picker';
import { askFundPassword } from './fund_password';
import { PinPad } from './pin_pad';
import { askServiceRating, noRating } from './service_rating';
import { SlideToConfirm } from './slide_to_confirm';
import { openTextEditPage } from './text_edit_page';
import { askText } from './text_prompt_dialog';
import { askShortText } from './text_prompt_sheet';

beforeEach(() => {
  replaceAll(page(() => () => null));
  render(<LayerStackView placeholder={() => null} />);
});
afterEach(async () => {
  // A layer that is still closing would appear in the next test.
  await waitFor(() => expect(screen.queryByRole('textbox')).toBeNull());
  cleanup();
});

const tap = async (name: string | RegExp) => userEvent.click(await screen.findByRole('button', { name }));
const field = () => screen.findByRole<HTMLInputElement>('textbox');
const type = async (text: string) => userEvent.type(await field(), text);

it('takes six digits for a payment and does not look like a password field to browsers', async () => {
  const answer = vi.fn();
  askFundPassword({ note: '订单金额 30.00 金豆' }).then(answer);
  await type('1a2 345');
  await tap('确认支付');
  expect((await field()).value).toBe('12345');
  expect(answer).not.toHaveBeenCalled();

  expect((await field()).type).toBe('text');
  expect((await field()).autocomplete).toBe('off');

  await type('67');
  await tap('确认支付');
  await waitFor(() => expect(answer).toHaveBeenCalledWith('123456'));
});

it('accepts a reason only if it is not empty', async () => {
  const answer = vi.fn();
  askText({ title: '撤回纠纷', hint: '原因', confirmLabel: '下一步', maxLength: 6 }).then(answer);
  await type('  ');
  await tap('下一步');
  expect(answer).not.toHaveBeenCalled();
  await type('已解决了吧');
  await tap('下一步');
  await waitFor(() => expect(answer).toHaveBeenCalledWith('已解决了'));
});

it('stores a reason in its draft while typing, and starts with the stored text', async () => {
  const draft = new FormDraft('test', { reason: '一直' });
  void askText({ title: '申请售后', hint: '原因', confirmLabel: '下一步', maxLength: 500, draft });
  await type('没有上线');
  expect(draft.values.reason).toBe('一直没有上线');
  await tap('取消');
});

it('stays open on a tap outside if the user has written something', async () => {
  const answer = vi.fn();
  askText({ title: '撤回纠纷', hint: '原因', confirmLabel: '下一步', maxLength: 6 }).then(answer);
  await type('已解决');
  const beside = () => userEvent.click(document.querySelector('[aria-hidden=true].bg-black\\/48')!);
  await waitFor(() => expect(stack.top?.phase).toBe('open'));
  await beside();
  expect(stack.top?.isOpen).toBe(true);
  expect((await field()).value).toBe('已解决');
  await userEvent.clear(await field());
  // Right after opening, a tap outside was meant for the page below and is ignored.
  await waitFor(async () => {
    await beside();
    expect(answer).toHaveBeenCalledWith(undefined);
  });
});

it('reports a short text that is too long, counts an emoji as two, and accepts an empty text', async () => {
  const answer = vi.fn();
  askShortText({ title: '设置备注', initialText: '南枝', maxLength: 3 }).then(answer);
  await type('😀{Enter}');
  expect((await screen.findByRole('alert')).textContent).toBe('最多 3 个字');
  expect(answer).not.toHaveBeenCalled();
  await userEvent.clear(await field());
  expect(screen.queryByRole('alert')).toBeNull();
  await tap('确定');
  await waitFor(() => expect(answer).toHaveBeenCalledWith(''));
});

it('rates with five stars by default', async () => {
  const rated = askServiceRating(new FormDraft('test', noRating));
  await tap('2 星');
  await type(' 还行 ');
  await tap('提交评价');
  expect(await rated).toEqual({ rating: 2, comment: '还行' });
});

it('keeps the date valid and within the range while the wheels turn', async () => {
  const turn = async (name: string, index: number) => {
    const wheel = await screen.findByRole('listbox', { name });
    wheel.scrollTop = index * 44;
    fireEvent.scroll(wheel);
  };
  const confirm = () => screen.findByRole('button', { name: /^确定/ });
  const picked = pickDate({
    title: '选择日期',
    firstDate: '2020-06-15',
    initialDate: '2024-03-31',
    lastDate: '2024-12-31',
  });
  await turn('月', 1);
  expect((await confirm()).textContent).toContain('2024-02-29');
  await turn('月', 2);
  expect((await confirm()).textContent).toContain('2024-03-31');
  await turn('月', 1);
  await turn('年', 3);
  expect((await confirm()).textContent).toContain('2023-02-28');
  expect((await screen.findByRole('listbox', { name: '日' })).scrollTop).toBe(27 * 44);
  await turn('年', 0);
  await tap(/^确定/);
  expect(await picked).toBe('2020-06-15');
});

describe('the page that edits a single text', () => {
  const open = (onSave = vi.fn(async (_text: string) => {}), load = async () => '你好') => {
    const edit = {
      title: '群简介',
      hint: '介绍',
      initialText: '你好',
      load,
      maxLength: 4,
      draftKey: 'test',
      onSave,
    };
    return { saved: openTextEditPage(async () => edit), onSave };
  };

  it('asks before unsaved changes are lost', async () => {
    const { saved } = open();
    await type('吗');
    back();
    await tap('取消');
    await waitFor(() => expect(screen.queryByText('放弃编辑')).toBeNull());
    expect((await field()).value).toBe('你好吗');
    back();
    await tap('离开');
    expect(await saved).toBe(false);
  });

  it('closes at once if only spaces were added', async () => {
    const { saved, onSave } = open();
    await type('  ');
    await tap('保存');
    expect(await saved).toBe(false);
    expect(onSave).not.toHaveBeenCalled();
  });

  it('shows a text that was saved elsewhere before overwriting it', async () => {
    const { saved, onSave } = open(undefined, async () => '大家好');
    await type('吗');
    await tap('保存');
    expect(await screen.findByText(/大家好/)).toBeTruthy();
    expect(onSave).not.toHaveBeenCalled();
    await tap('取消');
    await tap('保存');
    await screen.findByText(/大家好/);
    await userEvent.click(screen.getAllByRole('button', { name: '保存' }).at(-1)!);
    expect(await saved).toBe(true);
    expect(onSave).toHaveBeenLastCalledWith('你好吗');
  });

  it('puts the old text back after it was changed elsewhere', async () => {
    const { saved, onSave } = open(undefined, async () => '大家好');
    await type('吗');
    await tap('保存');
    await screen.findByText(/大家好/);
    await tap('取消');
    await type('{Backspace}');
    await tap('保存');
    await screen.findByText(/大家好/);
    await userEvent.click(screen.getAllByRole('button', { name: '保存' }).at(-1)!);
    expect(await saved).toBe(true);
    expect(onSave).toHaveBeenLastCalledWith('你好');
  });

  it('rejects a text that is too long, keeps it after a failure, and then saves it', async () => {
    const onSave = vi.fn(async (_text: string) => {}).mockRejectedValueOnce(new Error('网络异常'));
    const { saved } = open(onSave);
    await type('😀😀😀');
    await tap('保存');
    expect(toasts.current?.text).toBe('群简介最多 4 字');
    await userEvent.clear(await field());
    await type('你好😀😀');
    await tap('保存');
    await waitFor(() => expect(toasts.current?.text).toBe('网络异常'));
    await tap('保存');
    expect(await saved).toBe(true);
    expect(onSave).toHaveBeenLastCalledWith('你好😀😀');
  });
});

it('submits a complete code, ignores keys meanwhile, and is cleared after a failed check', async () => {
  let fail = (_: Error) => {};
  const check = vi.fn((_code: string) => new Promise<void>((_resolve, reject) => (fail = reject)));
  render(<PinPad length={4} onCompleted={check} obscureDigits />);
  for (const key of ['1', '2', '删除', '3']) await tap(key);
  await userEvent.keyboard('9{Backspace}456');
  expect(check.mock.calls).toEqual([['1345']]);
  expect(screen.getByText('已输入 4 位，共 4 位')).toBeTruthy();
  fail(new Error('密码错误'));
  expect(await screen.findByText('已输入 0 位，共 4 位')).toBeTruthy();
  expect(toasts.current?.text).toBe('密码错误');
});

it('takes the digits of two thumbs whose touches overlap, for which browsers send no click', () => {
  const check = vi.fn(async () => {});
  render(<PinPad length={4} onCompleted={check} />);
  for (const [index, key] of ['1', '2', '3', '4'].entries())
    fireEvent.pointerDown(screen.getByRole('button', { name: key }), { isPrimary: !index, pressure: 0.5 });
  expect(check.mock.calls).toEqual([['1234']]);
});

it('takes the digits that a screen reader clicks, even if its touches arrive on another key', async () => {
  const check = vi.fn(async () => {});
  render(<PinPad length={2} onCompleted={check} />);
  const key = (name: string) => screen.getByRole('button', { name });
  for (const digit of ['7', '8']) {
    fireEvent.pointerDown(key('5'), { isPrimary: true, pointerType: 'touch', pressure: 0, width: 1 / 3 });
    fireEvent.click(key(digit), { detail: 1 });
  }
  expect(check.mock.calls).toEqual([['78']]);
});

it('confirms after a long slide or with the keyboard, not with a tap, and resets after a failure', async () => {
  const confirm = vi.fn(() => Promise.reject<boolean>(new Error('开启失败')));
  render(<SlideToConfirm text="向右滑动" onConfirm={confirm} />);
  const track = screen.getByRole('button', { name: '向右滑动' });
  vi.spyOn(track, 'clientWidth', 'get').mockReturnValue(160);
  const slide = (dx: number) => {
    fireEvent.pointerDown(track, { pointerId: 1, isPrimary: true, clientX: 10, clientY: 10 });
    fireEvent.pointerMove(track, { pointerId: 1, clientX: 10 + dx, clientY: 10 });
    fireEvent.pointerUp(track, { pointerId: 1, clientX: 10 + dx, clientY: 10 });
  };
  fireEvent.click(track, { detail: 1 });
  slide(71);
  expect(confirm).not.toHaveBeenCalled();

  slide(72);
  expect(confirm).toHaveBeenCalledOnce();
  await waitFor(() => expect(track.getAttribute('aria-busy')).toBe('false'));
  expect(toasts.current?.text).toBe('开启失败');

  fireEvent.click(track, { detail: 0 });
  expect(confirm).toHaveBeenCalledTimes(2);
});
