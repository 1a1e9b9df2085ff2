import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox } from '@/core/testing';
import type { Sandbox } from '../../sandbox/server';
import { ListDisplayService } from './list_display';

let sandbox: Sandbox;
beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
});
afterEach(() => sandbox.stop());

test('figures of the last run show at once and are renewed once in a run', async () => {
  const last = await new ListDisplayService().getListDisplay();
  expect(last.completedCount).toBe('3.2万');
  sandbox.control.blankFigures();

  const service = new ListDisplayService();
  expect(await service.getListDisplay()).toEqual(last);
  await vi.waitFor(() => expect(service.current?.completedCount).toBe('--'), 5000);
  sandbox.control.blankFigures({ blank: false });
  expect((await service.getListDisplay()).completedCount).toBe('--');
});

test('a pull that fails says so and leaves the figures', async () => {
  const service = new ListDisplayService();
  const figures = await service.getListDisplay();
  sandbox.control.refuse({ path: '/app/providers/list-display' });
  await expect(service.fetchListDisplay()).rejects.toThrow('获取大神列表展示配置失败');
  expect(service.current).toBe(figures);
});
