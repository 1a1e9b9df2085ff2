import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox } from '@/core/testing';
import type { Sandbox } from '../../sandbox/server';
import { PlatformStatsService } from './platform_stats';

let sandbox: Sandbox;
beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
});
afterEach(() => sandbox.stop());

test('figures of the last run show at once and are renewed once in a run', async () => {
  const last = await new PlatformStatsService().load();
  expect(last.completedCount).toBe('3.2万');
  sandbox.control.blankFigures();

  const service = new PlatformStatsService();
  expect(await service.load()).toEqual(last);
  await vi.waitFor(() => expect(service.current?.completedCount).toBe('--'), 5000);
  sandbox.control.blankFigures({ blank: false });
  expect((await service.load()).completedCount).toBe('--');
});

test('a pull that fails says so and leaves the figures', async () => {
  const service = new PlatformStatsService();
  const figures = await service.load();
  sandbox.control.refuse({ path: '/app/providers/list-display' });
  await expect(service.refresh()).rejects.toThrow('获取大神列表展示配置失败');
  expect(service.current).toBe(figures);
});
